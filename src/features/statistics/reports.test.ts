/*
 * Drives the statistics pages through the whole app: a test opens a page, taps and types by
 * visible text, and then compares the requests that went out, the path or the screen.
 * `app.request` yields the latest body sent to an endpoint, or undefined if there was none, so it
 * has to be read right after the step it belongs to. The expected periods depend on the current
 * day that the app sees.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { openApp } from '../../../tests/app'

test('the flow report opens a day, its flows, and the days of the month before', async () => {
  const app = await openApp('pagesC/statistics/incomeExpensesFlow/index')
  // Searched in the whole log, since the year's and the month's figures come from the same
  // request. The plain object must match in full, so the yearly one carries no company, while
  // `objectContaining` lets the monthly one have more fields.
  expect(app.sent.filter(({ name }) => name === 'getPageStaticFlowByYM').map(({ body }) => body)).toEqual(
    expect.arrayContaining([
      { staticType: 11, staticParam: '2026' },
      expect.objectContaining({ staticType: 12, staticParam: '2026-12', fkCompanyId: null }),
    ]),
  )
  await app.tap('17日')
  expect(app.request(leaseBaseApi.getDetailStaticFlowDetailYMD)).toMatchObject({ staticDateStr: '2026-12-17' })
  // `[^]*` also spans line breaks, so the day's total and one of its flows may stand far apart,
  // but in this order.
  expect(app.screen()).toMatch(/收：600.00[^]*\+600.00/)
  await app.tap('停车费')
  expect(app.path).toBe('pagesC/batch/finance/detailReceive')
  await app.back()

  await app.tap('流水')
  for (const text of ['更多', '收支类型', '收入', '查询', '上一个']) await app.tap(text)
  expect(app.request(appApi.getAllFlowStaticByMonth)).toMatchObject({
    yearMonth: '2026-11',
    inOutType: '1',
    pageNo: 1,
    pageSize: 10,
  })
  const days = () => app.screen().match(/数据导出/g)?.length
  // Counted before scrolling, because only growth shows that the next page was added to the rows
  // instead of replacing them.
  const before = days()!
  await app.bottom()
  expect(days()).toBeGreaterThan(before)
})

test('the statement of flows waits for a search, and its spreadsheet holds the rows of that search', async () => {
  const app = await openApp('pagesC/statistics/incomeExpensesFlow/showAllFlow')
  // Opening alone must send nothing; the line break typed at the end of the keyword starts the
  // search.
  expect(app.request(appApi.getAllFlowStaticByMonth)).toBeUndefined()
  await app.type('请输入关键字搜索', '陆川平\n')
  await app.tap('导出全部流水')
  await app.tap('确定')
  expect(app.request(workOvertimeApi.getExcelByQuery)).toMatchObject({ keyWord: '陆川平' })
  expect(app.screen()).toContain('下载成功')
})

test('the finance report switches its sections and opens the flows of a category', async () => {
  const app = await openApp('pagesD/statistics/enterpriseStatistics/index')
  // `toEqual` on the full body also pins down that an unchosen company goes out as null together
  // with its placeholder name.
  expect(app.request(leaseBaseApi.financeReportForms)).toEqual({
    yearMonth: '2026-12',
    fkCompanyName: '请选择所属公司',
    fkCompanyId: null,
    type: 1,
    queryType: 20,
    tagType: 20,
  })
  await app.tap('仅租客')
  expect(app.request(appApi.flowDetailGroupByObj)).toMatchObject({ type: 1 })
  await app.tap('支出')
  expect(app.screen()).toContain('仅业主只展示房租')
  await app.tap('小类')
  expect(app.request(leaseBaseApi.financeItemGroupByYear)).toMatchObject({ type: 2, groupType: 20 })
  await app.tap('业主租金')
  expect(app.request(workOvertimeApi.financeByItemDetail)).toMatchObject({ type: 2, groupType: 20, pageSize: 20 })
  // The count must not begin with 0, so an empty list of flows fails here.
  expect(app.screen()).toMatch(/流水记录\([1-9]/)
  await app.back()
  await app.tap('按年')
  await app.tap('结余')
  // Switching to years turns the month string into the number 2026; `toMatchObject` would not
  // accept '2026' for it.
  expect(app.request(leaseBaseApi.financeReportFormsSurplus)).toMatchObject({ yearMonth: 2026, queryType: 10, type: 3 })
  expect(app.screen()).toContain('第一季度')
  expect(app.screen()).not.toContain('分类排行')
})

test('a month of the operating report opens its subjects and their flows', async () => {
  const app = await openApp('pagesD/statistics/incomeExpensesStatistics/index')
  await app.tap('11月')
  expect(app.request(leaseBaseApi.getPageStaticFeeItemByHolder)).toMatchObject({
    dateRangeType: 5,
    yearMonthVal: '2026-11',
  })
  await app.tap('租赁收入')
  const { fkFeeItemOneId, staticBegTime } = app.request(leaseBaseApi.getDetailStaticFeeItemByCompany)
  expect([typeof fkFeeItemOneId, staticBegTime]).toEqual(['string', undefined])
})

test('the shareholders’ statement queries its period in both forms', async () => {
  const app = await openApp('pagesC/statistics/shareholder/index')
  expect(app.request(newfunctionApi.getFlowByTypeTwoThree)).toMatchObject({
    dateRangeType: 0,
    staticBegTime: '2026-12-01',
    staticEndTime: '2026-12-22',
    taxRate: '5',
  })
  await app.tap('财报')
  await app.tap('全年')
  await app.tap('人工成本')
  const asked = app.request(leaseBaseApi.getDetailStaticFeeItemByCompany)
  // At first the period is custom (0) and carries its days; 全年 is index 4 of `periodNames` and
  // goes without them.
  expect(asked).toMatchObject({ dateRangeType: 4, pageSize: 30 })
  expect(asked).not.toHaveProperty('staticBegTime')
})

test.each([
  [['经营费用', '利息支出'], 'pagesC/batch/borrow/', '归还借款'],
  [['支出', '终止借款', '王小满'], 'pagesC/borrow/detail', '15,000.00'],
])('in the statement, %j opens the payment or the ended loan', async (texts, path, shown) => {
  const app = await openApp('pagesC/statistics/shareholder/index')
  for (const text of ['财报', '全年', ...texts]) await app.tap(text)
  expect([app.path, app.screen()]).toEqual([expect.stringContaining(path), expect.stringContaining(shown)])
})

test('filters are sent with the query, and a reset applies only to the next one', async () => {
  const app = await openApp('pagesD/statistics/allFlow')
  await app.tap('更多')
  await app.tap('选择公司')
  await app.tap('恒居商务')
  await app.tap('查询')
  const { fkCompanyId } = app.request(appApi.detailAllFlow)
  expect(fkCompanyId).toBe(app.service.sample('company.second'))
  const count = app.sent.length
  await app.tap('更多')
  await app.tap('重置')
  // Resetting changes the form alone, so the number of requests stays the same until pulling down
  // loads again, and then the company goes out as null.
  expect(app.sent).toHaveLength(count)
  await app.pullDown()
  expect(app.request(appApi.detailAllFlow).fkCompanyId).toBeNull()
})

test('a refund by a settlement is listed among all bills as paid, and opens the settlement', async () => {
  const app = await openApp('pagesD/statistics/allBill')
  await app.type('请输入关键字搜索', '邹凯\n')
  await app.tap('-19,201.10')
  expect(app.path).toBe('pagesC/rentHouse/clearRent/detail')
  expect(app.screen()).toContain('总支出')
})

test.each([
  [
    'pagesD/statistics/allBill',
    appApi.detailAllBill,
    (billRespones: object[]) => [{ time: '2026-12-20', billRespones }],
  ],
  ['pagesC/statistics/subject/detail', leaseBaseApi.getDetailStaticFeeItemByCompany, (flows: object[]) => flows],
] as const)('in %s only rows with a page of their own are buttons', async (path, endpoint, answered) => {
  const app = await openApp(path)
  // The address is set in both `linkUrl` and `appUrl`, so the same row serves either page,
  // whichever field it reads.
  const row = (name: string, url: string) => ({ id: name, name, objPersonName: name, linkUrl: url, appUrl: url })
  app.answer(endpoint, { data: answered([row('3名股东', ''), row('林晓', '/pagesC/batch/finance/detail')]) })
  await app.pullDown()
  expect(app.screen()).toContain('3名股东')
  // A row without an address still shows its name but must not get the button role, so just the
  // second of the two rows is found.
  const buttons = [...document.querySelectorAll('.card h3[role=button]')]
  expect(buttons.map(({ textContent }) => textContent)).toEqual(['林晓'])
})
