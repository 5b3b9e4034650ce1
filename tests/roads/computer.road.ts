/*
 * Checks what a mouse, a wide window and a second tab change in the app. The first test stays in
 * one tab of 1280 by 720 and moves between pages by setting the hash, with one drag helper for
 * marking text and for swiping. The second test opens two tabs in one browser context, so both
 * work on the same stored data, and saves the form in the first while the second is already
 * running.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { openRoad, tapAll } from './road'

test('at a computer, a mouse marks text, scrolls, filters by date, prints, and shows the next picture', async () => {
  const { page, at, settle, tap, type, server } = await openRoad('pagesD/statistics/allFlow', 'admin')
  await page.setViewportSize({ width: 1280, height: 720 })
  /** Drags to the left, from the middle of an element to its edge or beyond. */
  async function drag(element: Locator, beyond = 0) {
    const { x, y, width, height } = (await element.boundingBox())!
    await page.mouse.move(x + width / 2, y + height / 2)
    await page.mouse.down()
    // The move is split into five steps so that the page receives mouse moves between press and
    // release, as in a real drag.
    await page.mouse.move(x - beyond, y + height / 2, { steps: 5 })
    await page.mouse.up()
    await settle()
  }

  await drag(page.getByText('所属公司：').first())
  expect(await page.evaluate(() => String(getSelection()))).toContain('所属公司')
  await at('pagesD/statistics/allFlow')
  // Latin-1 turns each byte into one character, so the binary PDF can be searched. The \b leaves
  // out "/Type /Pages", which is not a single page.
  expect((await page.pdf()).toString('latin1').match(/\/Type \/Page\b/g)!.length).toBeGreaterThan(2)

  await page.mouse.move(100, 400)
  await page.mouse.wheel(0, 500)
  await expect.poll(() => page.locator('.body').evaluate((body) => body.scrollTop)).toBe(500)

  // Not awaited here: the loop runs in the page during the taps below and notes the panel's top
  // once a frame. It waits until the panel exists and ends when it is hidden again, after 查询. A
  // result of just 0 means that the panel never moved up or down.
  const tops = page.evaluate(async () => {
    const seen = new Set<number>()
    for (let panel; !panel || panel.checkVisibility(); await new Promise(requestAnimationFrame)) {
      panel = document.querySelector('.van-popup--right')
      if (panel?.checkVisibility()) seen.add(panel.getBoundingClientRect().top)
    }
    return [...seen]
  })
  await tap('更多')
  await tap('开始日期')
  const { x, width } = (await page.locator('.van-popup--bottom').boundingBox())!
  // The sheet is centred in the window: (1280 - 560) / 2 = 360.
  expect([x, width]).toEqual([360, 560])
  await tap('确认')
  await tap('查询')
  expect(await tops).toEqual([0])

  const room = server.service.sample('room.vacant')
  await page.evaluate((id) => void (location.hash = `#/pagesB/rentHouse/rentHouseDetail?id=${id}`), room)
  await at('pagesB/rentHouse/rentHouseDetail')
  const pictures = page.locator('.van-swipe-item')
  await drag(pictures.first())
  // The second picture now begins where the column does, at 360, so the drag has moved on by one.
  expect((await pictures.nth(1).boundingBox())!.x).toBe(360)
  expect(await page.locator('.van-image-preview').count()).toBe(0) // only a click enlarges

  await page.evaluate(() => void (location.hash = '#/pagesB/rentHouse/addHouseConfig'))
  await tap('添加自定义配置')
  await type('配置名', '电脑桌')
  await drag(page.getByPlaceholder('配置名'), 100) // ends beside the question, which stays open
  expect(await page.evaluate(() => String(getSelection()))).toBe('电脑桌')
  // A plain click beside the question closes it, unlike the drag that ended there.
  await page.mouse.click(400, 100)
  await expect.poll(() => page.getByPlaceholder('配置名').count()).toBe(0)

  await page.evaluate(() => void (location.hash = '#/pagesD/bill/receiveBill/receiveBill'))
  const amount = page.getByPlaceholder('客户支付金额').first()
  await amount.press('End') // else the mouse would drag the selected amount along
  await drag(amount, 8) // ends beside the field, on its card
  expect(await page.evaluate(() => String(getSelection()))).toBe(await amount.inputValue())
  // The drag ended on the bill's card, and must not count as a click that ticks it.
  expect(await page.getByRole('checkbox', { checked: true }).count()).toBe(0)
})

test('a form that was open while a second tab began is empty there once the first has saved it', async () => {
  const app = await openRoad('pagesA/stockManager/stockManager', 'admin')
  const { page, at, server, tap, type } = app
  await tap('新增仓库')
  await type('名称', '滨江仓')
  await page.reload() // stores what was typed, as a change to another tab does
  const tab = await page.context().newPage()
  await tab.goto(`${server.url}/#/pagesA/stockManager/stockManager`)
  await tab.getByText('新增仓库').waitFor()
  await tapAll(app, '提 交', '确定')
  await at('pagesA/stockManager/stockManager')
  await tab.getByText('新增仓库').click()
  // This tab began while the typed name was stored, so it must drop that name once the other tab
  // has saved the form.
  expect(await tab.getByLabel('名称').inputValue()).toBe('')
})
