/*
 * Opens whole pages, moves the clock and dispatches `visibilitychange` as if the phone had been
 * woken, then looks at the requests sent or the text on the screen. The order matters: the clock
 * has to move before the event, since the day is compared only when the page is shown. The later
 * tests cover a page that is pulled down, an open dialog and a changed answer.
 */
import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { openApp } from '../../tests/app'

test.each([
  ['pages/index/index', newfunctionApi.getRentHousingStatic, '2029/01/01'],
  ['pages/workbench/workbench', newfunctionApi.getListStaticAgreementBillData, '本月'],
  ['pagesB/pannel/index', leaseApi.getShowPannelStatic, '本月'],
  ['pagesC/statistics/subject/index', appApi.statisticsFlowin, '本月'],
  ['pagesC/statistics/borrow/index', leaseBaseApi.getRentLendStaticByObjPerson, '2029-01-01 至 2029-01-01'],
  ['pagesB/manager/projectManager/projectManager', leaseApi.listProject, '新增'],
  ['pagesD/statistics/enterpriseStatistics/index', leaseBaseApi.financeReportForms, '收入金额'],
  ['pagesD/statistics/rentPrice/index', appApi.getRentAmoutBySizeRate, '租金变化'],
  ['pagesD/statistics/signAmount/index', appApi.statisticsCountAndPerson, '2029'],
  ['pagesC/statistics/capitalAccount/trend', leaseBaseApi.getListFlowGraphByAccount, '余额明细'],
])('%s reloads when the app becomes visible on another day, but only once', async (path, endpoint, shown) => {
  // the sample data of this day has contracts over a leap day
  const app = await openApp(path, {}, { today: '2028-12-31' })
  // Wakes the app once and returns how many requests this sent to the page's main endpoint;
  // requests to other endpoints don't count.
  const asked = async () => {
    const before = app.sent.length
    document.dispatchEvent(new Event('visibilitychange'))
    await app.wait(0)
    return app.sent.slice(before).filter((one) => one.path === endpoint.path).length
  }
  expect(await asked()).toBe(0)
  vi.setSystemTime('2029-01-01T08:00:00')
  // The elements are awaited one after the other. The first wake stores the new day, so the second
  // finds no difference and sends nothing.
  expect([await asked(), await asked()]).toEqual([1, 0])
  expect(app.screen()).toContain(shown)
})

test('the profit of the shareholders follows the new year, also when the page is only pulled down', async () => {
  const app = await openApp('pagesC/statistics/shareholder/index', {}, { today: '2028-12-31' })
  await app.tap('全年')
  const year = () => app.request(newfunctionApi.getFlowByTypeTwoThree).staticParam
  vi.setSystemTime('2029-01-01T08:00:00')
  document.dispatchEvent(new Event('visibilitychange'))
  await app.wait(0)
  expect(year()).toBe(2029)
  // No `visibilitychange` follows here, so the year has to be worked out anew by the reload
  // itself: 2030 can't come from the check for a new day.
  vi.setSystemTime('2030-01-01T00:01:00')
  await app.pullDown()
  expect(year()).toBe(2030)
})

test('a queue reloads on another day only after its dialog has closed', async () => {
  const app = await openApp('pagesC/batch/finance/batchAudit')
  const { path } = leaseBaseApi.getPageListRentOtherBill
  const loads = () => app.sent.filter((one) => one.path === path).length
  for (const text of ['账单金额', '批量审核']) await app.tap(text)
  // Counted with the dialog already open, so that loads from opening it don't blur the comparison.
  const before = loads()
  vi.setSystemTime('2026-12-23T08:00:00')
  document.dispatchEvent(new Event('visibilitychange'))
  await app.wait(0)
  expect(loads()).toBe(before)
  await app.back() // from the dialog
  // Closing the dialog shows the queue again, and only then is the day compared. Exactly one more
  // load means that the change of day was neither lost nor handled twice.
  expect(loads()).toBe(before + 1)
})

test('a decision that is confirmed on another day is sent before its queue reloads', async () => {
  const app = await openApp('pagesB/batch/batchPayment', { code: 920 })
  for (const text of ['账单金额', '批量复核', '同意']) await app.tap(text)
  vi.setSystemTime('2026-12-23T08:00:00')
  document.dispatchEvent(new Event('visibilitychange'))
  // This is the index of the next request to be sent. If the queue reloaded before the decision
  // went out, that reload would stand at this place and the paths would differ.
  const before = app.sent.length
  await app.tap('确定')
  expect(app.sent[before]!.path).toBe(leaseBaseApi.updateRentFlowStatus.path)
})

test('the tip to join a team goes on the next day once the user is in one', async () => {
  const app = await openApp('pages/schedule/schedule')
  // Each call needs a day of its own, since waking on the same day again wouldn't reload.
  const wake = async (day: string) => {
    vi.setSystemTime(`${day}T08:00:00`)
    document.dispatchEvent(new Event('visibilitychange'))
    await app.wait(0)
    return app.screen()
  }
  app.answer(mobileApi.contactDetail, { data: {} })
  expect(await wake('2026-12-23')).toContain('没有团队')
  app.answer(mobileApi.contactDetail)
  expect(await wake('2026-12-24')).not.toContain('没有团队')
})
