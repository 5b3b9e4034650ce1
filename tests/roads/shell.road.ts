/*
 * Checks how pages behave around their content: loading, scrolling, going back and recovering from
 * failures. Most tests open a page normally and only then interfere with its requests, its history
 * or the time between taps, so the first load is not affected. Routes stand in for a lost or slow
 * connection and for an updated server. Where timing matters, positions and events are read in the
 * page itself.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { openRoad, tapAll } from './road'

test('the next rows of a list are requested only once while the connection is down', async () => {
  const { page, told } = await openRoad('pagesB/rentContarct/index', 'admin')
  let asked = 0
  // of the service nothing answers: when the line is back, everything is asked for again
  await page.route('**/testapi**', async (route) => {
    // Only requests for the next rows count, though all requests fail. The short delay keeps each
    // one open for a while, as on a real line.
    if (route.request().url().endsWith(leaseApi.listRentAgreementNew.path)) asked++
    await page.waitForTimeout(50)
    await route.abort()
  })
  // The browser limits the position to the end of the list, where the next rows are asked for.
  await page.locator('.body').evaluate((body) => body.scrollTo(0, 1e6))
  await told('连接超时，请检查您的网络。')
  // Leaves time for a repeated request, which would otherwise go unnoticed.
  await page.waitForTimeout(500)
  expect(asked).toBe(1)
})

test('a page loads no further rows below what covers it', async () => {
  const app = await openRoad('pagesA/changeCompany/index', 'admin')
  await tapAll(app, '请选择所属公司', '上海恒居房屋租赁有限公司', '全选', '下一步', '上一步')
  expect(await app.screen()).toContain('已选择房源(50个)')
  // With all 50 rooms ticked, this tap clears them. Had more rows been loaded under the next page,
  // it would tick those instead and the count would not be 0.
  await app.tap('全选') // would tick further rooms
  expect(await app.screen()).toContain('已选择房源(0个)')
})

test.each([
  ['pages/workbench/workbench', '.function-grid button'],
  ['pagesD/myAgenda/auditIndex', '.van-cell--clickable'],
])('the scroll position of %s is restored on a slow connection', async (path, entry) => {
  const { page, settle, at } = await openRoad(path, 'admin')
  // The handle stays with this element, while a selector could find the body of the page that
  // covers it.
  const place = await page.locator('.body').elementHandle()
  // Not awaited yet, as it ends with the tap below. Listening in the capture phase reads the
  // position before handlers on the entry can open the next page.
  const leaving = place!.evaluate(
    (body) => new Promise<number>((done) => body.addEventListener('click', () => done(body.scrollTop), true)),
  )
  await page.locator(`.body ${entry}`).last().tap()
  const left = await leaving // once the page is covered, its position is 0
  await settle()
  // Answers are held back from here on, so the position is checked while they may still be on
  // their way.
  await page.route('**/testapi/**', async (route) => {
    await page.waitForTimeout(600)
    await route.continue()
  })
  await page.goBack()
  await at(path)
  // Makes sure that the page was really scrolled, as a position near 0 would prove nothing.
  expect(left).toBeGreaterThan(100)
  const jumped = left - (await place!.evaluate((body) => body.scrollTop))
  expect(jumped).toBeLessThan(20) // the last card's margin
})

test('the tabs of bills stay at the top, and lead to the first bill', async () => {
  const app = await openRoad('pagesB/delegateContarct/index', 'admin')
  const { page, settle } = app
  await tapAll(app, '锦绣1501', '租金账单')
  // Brings a late bill to the top, which would push the tabs off the screen if they did not stick.
  await page.getByText('10期、租金账单').evaluate((bill) => bill.scrollIntoView())
  const tab = page.getByRole('tab', { name: '物业账单' })
  const { x, y, height } = (await tab.boundingBox())!
  expect(y).toBe(44) // below the title bar
  // Tapping the point hits whatever lies there, without scrolling the tab into view first.
  await page.touchscreen.tap(x + 10, y + 10)
  await settle()
  // Without an exact match, 11期 would be found as well.
  const first = (await page.getByText('1期、物业账单', { exact: true }).boundingBox())!
  expect(first.y - y - height).toBeGreaterThan(0)
  // For a tab 40 pixels high at 44, the bill has to begin between 84 and 134: neither hidden by
  // the tabs nor far below them.
  expect(first.y - y - height).toBeLessThan(50)
})

test('the notice on the home page runs again when the user comes back', async () => {
  const { page, tap } = await openRoad('pages/index/index', 'admin')
  const notice = await page.locator('.van-notice-bar__content').elementHandle()
  // A notice that stands still has no animations, so this waits until it moves.
  const runs = () => page.waitForFunction((text) => text!.getAnimations().length > 0, notice)
  await runs()
  await tap('工作台')
  await tap('首页')
  await runs()
})

test('a list that fails to load shows neither a count nor a message that it is empty', async () => {
  const { page, tap } = await openRoad('pages/workbench/workbench', 'admin')
  await page.route('**/testapi/**', (route) => route.abort())
  await tap('借还款')
  await page.getByText('加载失败，点击重试').waitFor()
  // The word boundaries let numbers such as 10 pass, and catch only a 0 or 0.00 standing alone.
  expect(await page.locator('.body').last().innerText()).not.toMatch(/\b0(\.00)?\b|暂无/)
  expect(await page.evaluate(() => getComputedStyle(document.body).fontFamily)).toContain('PingFang SC')
})

test('a hasty second tap does not reach the next page, but counts on a page that stays', async () => {
  const { page, tap, at, openPhone } = await openRoad('pages/workbench/workbench', 'admin')
  await tap('出租合约')
  await tap('新增合约')
  // a busy machine is too slow for haste, so the page itself taps again as soon as something else stands there
  await page
    .getByLabel('返回')
    .last()
    .evaluate((first) => {
      const { x, y } = first.getBoundingClientRect()
      const place = { clientX: x + 10, clientY: y + 10 }
      const looking = new MutationObserver(() => {
        const second = document.elementFromPoint(place.clientX, place.clientY)!
        // As long as the button or something inside it is at this point, the next page has not
        // come up yet.
        if (first.contains(second)) return
        // Stops looking before the click, whose own changes would otherwise cause further clicks.
        looking.disconnect()
        second.dispatchEvent(new MouseEvent('click', { ...place, detail: 1, bubbles: true, cancelable: true }))
      })
      looking.observe(document, { attributes: true, childList: true, subtree: true })
    })
  await tap('返回')
  // Had the second tap counted, the app would have left this list as well.
  await at('pagesB/rentContarct/index')

  const { page: account } = await openPhone('pagesC/dayAccount/dayAccount', 'admin')
  const month = async () => {
    const [year, month] = (await account.getByText(/^\d+年\d+月$/).innerText()).match(/\d+/g)!
    // Counting in months makes the difference right across a new year: 2026年12月 gives 24324 and
    // 2027年1月 gives 24325.
    return Number(year) * 12 + Number(month)
  }
  const shown = await month()
  const { x, y } = (await account.getByLabel('上一个').boundingBox())!
  // Both taps are sent without waiting in between, and each must count, so the month goes back by
  // two.
  await Promise.all([1, 2].map(() => account.touchscreen.tap(x + 10, y + 10)))
  await expect.poll(month).toBe(shown - 2)
})

test('one tap on ‹ closes one page, even if the browser is slow to go back', async () => {
  const { page, tap, at } = await openRoad('pages/workbench/workbench', 'admin')
  await page.evaluate(() => {
    // The original needs history as its this, so it is bound before being replaced by a delayed
    // version.
    const go = history.go.bind(history)
    history.go = (steps) => void setTimeout(go, 2500, steps)
  })
  await tap('出租合约')
  await tap('新增合约')
  await tap('返回')
  await at('pagesB/rentContarct/index')
  await page.evaluate(() => new Promise((done) => setTimeout(done, 2500))) // a second step back would happen now
  await at('pagesB/rentContarct/index')
})

test('links followed inside a web page do not change the way back', async () => {
  const app = await openRoad('pages/profile/profile', 'admin')
  await app.tap('关于我们')
  await app.tap('用户协议')
  // Each address opened in the frame adds an entry to the browser's history, which the way back
  // has to skip. The query makes the second address differ from the first.
  for (const link of ['/privacyPolicy.html', '/privacyPolicy.html?2'])
    await app.page.frames()[1]!.goto(new URL(link, app.page.url()).href)
  await app.tap('返回')
  await app.at('pagesD/contactUs/aboutUs')
  await app.page.goBack()
  await app.at('pages/profile/profile')
})

// The first case opens another page, while the second stays on its page and opens something there,
// so its path appears twice.
test.each([
  ['pages/profile/profile', '关于我们', 'pagesD/contactUs/aboutUs', '资质证书'],
  ['pagesB/buildManager/add', '定位', 'pagesB/buildManager/add', '楼盘信息'],
])('on %s, a tap on %s offers a reload when the app was updated on its server', async (path, text, next, shown) => {
  const { page, tap, at, screen } = await openRoad(path, 'admin')
  // Code that is loaded on the tap is now gone, and the start page names another script, as after
  // an update.
  await page.route('**/assets/**', (route) => route.fulfill({ status: 404 }))
  await page.route('**/', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<script src="/new.js"></script>' }),
  )
  const question = page.getByText('系统已更新，是否重新加载?')
  await tap(text)
  await question.waitFor()
  await tap('取消')
  await at(path)
  expect(await screen()).not.toMatch(/系统已更新|连接超时/)
  await tap(text)
  await question.waitFor()
  // The routes must go before the user agrees, or the reload would get the fake start page.
  await page.unrouteAll()
  await tap('确定')
  await at(next)
  await page.getByText(shown).waitFor()
})
