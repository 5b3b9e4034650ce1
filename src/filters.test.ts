/*
 * Runs list pages of the app and checks the requests that their tabs, search fields and company
 * filters send. Each test opens one app at the profile page and walks through a table of pages in
 * it, going back after each. The record in `app.sent` therefore grows during the whole test, so a
 * check takes the newest fitting request or those after a remembered position. The path is given
 * to `expect` as its message, so that a failure names the page.
 */
import { expect, test } from 'vitest'
import { openApp } from '../tests/app'

/** The query values of tabs, by their names. */
const tabs: [path: string, asked: string, values: Record<string, number>][] = [
  ['pagesA/visit/visit', 'status', { 失效: 0, 生效: 1 }],
  ['pagesB/manager/freeItemManager/freeItemManager', 'type', { 支出: 2, 收入: 1 }],
  ['pagesB/rentContarct/index', 'status', { 草稿: 1, 历史: 3, 在租: 2 }],
  ['pagesC/statistics/subject/index', 'inOutType', { 支出: 2, 收入: 1 }],
  ['pagesD/statistics/deposit/index', 'groupType', { 业主押金: 2, 装修押金: 3, 租客押金: 1 }],
  ['pagesD/statistics/enterpriseStatistics/index', 'type', { 支出: 2, 收入: 1 }],
]

test('each tab sends the status that it is named after', async () => {
  const app = await openApp('pages/profile/profile')
  for (const [path, asked, values] of tabs) {
    await app.open(`/${path}`)
    for (const [name, value] of Object.entries(values)) {
      await app.tap(name)
      // Requests of earlier tabs and pages are still in the record, so only the newest one that
      // has the field counts. `Number` lets a page send '2' as well as 2: after a tap on 支出 in
      // `freeItemManager`, the last body with a `type` must give 2.
      const { body } = app.sent.findLast(({ body }) => asked in body)!
      expect(Number(body[asked]), `${path} ${name}`).toBe(value)
    }
    await app.back()
  }
})

/** Lists with a search field. One stands for all that are built alike. */
const searched = [
  'pages/schedule/schedule',
  'pagesA/handleRepaire/index',
  'pagesA/previewHouse/previewHouse',
  'pagesB/batch/batchPayment',
  'pagesB/buildManager/buildManager',
  'pagesB/delegateContarct/index',
  'pagesB/manager/noticeManager/noticeManager',
  'pagesB/ownerManager/ownerManager',
  'pagesB/pannel/contractBill/contractBill',
  'pagesB/rentContarct/index',
  'pagesB/rentManager/rentManager',
  'pagesB/tranDeposit/tranDeposit',
  'pagesC/borrow/monthBill',
  'pagesC/flow/ortherFlow',
  'pagesC/ticket/ticket',
  'pagesD/statistics/allBill',
  'pagesD/statistics/allFlow',
  'pagesD/sysBill/receiveCharge',
]

test('a search shows only matching rows', async () => {
  const app = await openApp('pages/profile/profile')
  for (const path of searched) {
    await app.open(`/${path}`)
    // The list needs rows before the search, or the empty list below would prove nothing.
    expect(app.screen(), path).not.toContain('暂无')
    await app.type('请输入关键字搜索', '查无此人\n')
    expect(app.screen(), path).toContain('暂无')
    await app.back()
  }
})

/** Pages with a company filter, and the view to open there. */
const ofCompany: [path: string, view?: string][] = [
  ['pagesA/houseStatics/index'],
  ['pagesB/decoration/base/index'],
  ['pagesB/delegateContarct/index'],
  ['pagesB/pannel/contractBill/contractBill'],
  ['pagesB/rentContarct/index', '历史'],
  ['pagesC/batch/finance/batchPay'],
  ['pagesC/dayAccount/dayAccount', '明细'],
  ['pagesC/flow/ortherFlow'],
  ['pagesC/statistics/incomeExpensesFlow/index', '流水'],
  ['pagesC/statistics/shareholder/index', '财报'],
  ['pagesC/statistics/subject/index', '支出'],
  ['pagesC/ticket/ticket'],
  ['pagesD/bill/payBill/batchPayBill'],
  ['pagesD/bill/receiveBill/batchBill'],
  ['pagesD/statistics/enterpriseStatistics/index', '支出'],
  ['pagesD/statistics/manageStatistics/index'],
]

test('a page with a chosen company sends it with every query, also in another view', async () => {
  const app = await openApp('pages/profile/profile')
  // Has to be the id of the company that is tapped below as 恒居商务.
  const company = app.service.sample('company.second')
  for (const [path, view] of ofCompany) {
    await app.open(`/${path}`)
    await app.tap('所属公司')
    // Queries from opening the page and its filter carry no chosen company yet, so counting starts
    // after them.
    const before = app.sent.length
    await app.tap('恒居商务')
    if (view) await app.tap(view)
    // the panel of further filters offers all companies
    const asked = app.sent.slice(before).filter(({ name }) => name !== 'listFiliale')
    // Looks through the values and not for one field name, so a page may send the company under
    // any name. The comparison is strict: the id must have the same type as in the sample.
    const others = asked.filter(({ body }) => !Object.values(body).includes(company))
    // A page that sends nothing would also have no wrong queries, hence the check that there was
    // at least one. Comparing the list itself makes a failure print the requests without the
    // company.
    expect([asked.length > 0, others], path).toEqual([true, []])
    await app.back()
  }
})
