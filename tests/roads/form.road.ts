/*
 * Checks how forms and long texts behave on a phone: what survives a reload, what the keyboard and
 * taps beside a sheet do, and how much room a long text takes. The tests are independent, and each
 * opens the app anew. The last one changes the data in the service before it opens a phone, so
 * that the list already loads the long remarks.
 */
import { expect, test } from 'vitest'
import { openRoad, tapAll } from './road'

test('typed text stays after a reload, but not after leaving the form', async () => {
  const { page, tap, type, settle } = await openRoad('pagesB/rentContarct/index', 'admin')
  // Looks the field up at each call, because the page is reloaded and the form reopened between
  // the checks.
  const deposit = () => page.getByLabel('押金（元）').inputValue()
  await tap('新增合约')
  await type('押金（元）', '6000')
  await page.reload()
  await settle()
  expect(await deposit()).toBe('6000')
  await tap('返回')
  await tap('新增合约')
  expect(await deposit()).toBe('')
})

test('a field stays in view when the keyboard opens', async () => {
  const { page } = await openRoad('pagesB/rentContarct/add', 'admin')
  const deposit = page.getByLabel('押金（元）')
  await deposit.tap()
  // The lower window stands for the open keyboard. The field may take a moment to scroll into
  // view, hence the poll.
  await page.setViewportSize({ width: 360, height: 340 })
  await expect.poll(async () => (await deposit.boundingBox())!.y).toBeLessThan(250)
})

test('a tap beside a sheet first closes the keyboard, and the next one closes the sheet', async () => {
  const { page, tap, settle } = await openRoad('pagesA/login/appLogin')
  await tap('免费试用')
  const field = page.locator('.page-popup input')
  await field.tap()
  // The first tap takes the focus but leaves the sheet, the second hides the sheet. The field has
  // to remain in the document even then, since evaluate needs the element.
  for (const left of [true, false]) {
    await page.touchscreen.tap(20, 20)
    await settle()
    expect([await field.isVisible(), await field.evaluate((one) => one.matches(':focus'))]).toEqual([left, false])
  }
})

test('a field below a long text can be tapped', async () => {
  const { type, tap, screen } = await openRoad('pagesB/manager/noticeManager/add', 'admin')
  await type('内容', '周六停水\n'.repeat(30))
  await tap('过期时间')
  expect(await screen()).toContain('确认')
})

test('a long remark takes three lines in the list of flows, and keeps its line breaks on its page', async () => {
  const { openPhone, server } = await openRoad()
  const { root, sample } = server.service
  const w = root.of(sample('team.main'))
  const billMemo = Array.from({ length: 40 }, (_, index) => `第${index}条：钥匙已收回`).join('\n')
  // One transaction covers the change to all bills.
  root.store.transaction(() => w.all('RentOtherBill').forEach(({ id }) => w.put('RentOtherBill', id, { billMemo })))

  const app = await openPhone('pagesC/statistics/incomeExpensesFlow/showAllFlow', 'admin')
  const { page, tap, type, screen } = app
  await type('请输入关键字搜索', '郭立诚')
  await tap('搜索')
  // Forty lines would be far higher than 80 pixels, so this holds only if the list cuts the
  // remark.
  expect((await page.getByText('第0条').first().boundingBox())!.height).toBeLessThan(80)
  await tapAll(app, '会议室出租', '查看账单详情')
  expect(await screen()).toContain('第38条：钥匙已收回\n第39条：钥匙已收回')
})
