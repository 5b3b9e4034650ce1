import { expect, test } from 'vitest'
import { openApp } from '../tests/app'

/** Where money that comes in and money that goes out are asked for apart. */
const sides = [
  'pagesB/manager/freeItemManager/freeItemManager',
  'pagesC/statistics/subject/index',
  'pagesD/statistics/enterpriseStatistics/index',
]

test('收入 asks for what comes in, and 支出 for what goes out', async () => {
  const app = await openApp('pages/profile/profile')
  for (const path of sides) {
    await app.open(`/${path}`)
    for (const [side, type] of [['支出', 2] as const, ['收入', 1] as const]) {
      await app.tap(side)
      const { body } = app.sent.findLast(({ body }) => body.inOutType ?? body.type)!
      expect(Number(body.inOutType ?? body.type), `${path} ${side}`).toBe(type)
    }
    await app.back()
  }
})

/** Lists that are searched. Those of one family stand for each other. */
const searched = [
  'pages/schedule/schedule',
  'pagesA/handleRepaire/index',
  'pagesA/mindDevice/doorIndex',
  'pagesA/previewHouse/previewHouse',
  'pagesA/repaireManage/index',
  'pagesB/batch/batchPayment',
  'pagesB/buildManager/buildManager',
  'pagesB/delegateContarct/index',
  'pagesB/manager/filialeManager/filialeManager',
  'pagesB/manager/noticeManager/noticeManager',
  'pagesB/manager/projectManager/projectManager',
  'pagesB/ownerManager/ownerManager',
  'pagesB/pannel/contractBill/contractBill',
  'pagesB/rentContarct/index',
  'pagesB/rentManager/rentManager',
  'pagesB/shareInto/shareInto',
  'pagesB/tranDeposit/tranDeposit',
  'pagesC/bill/rentBill/rentBillRecord',
  'pagesC/borrow/monthBill',
  'pagesC/flow/ortherFlow',
  'pagesC/ticket/ticket',
  'pagesD/statistics/allBill',
  'pagesD/statistics/allFlow',
  'pagesD/sysBill/receiveCharge',
]

test('a search shows only what it finds', async () => {
  const app = await openApp('pages/profile/profile')
  for (const path of searched) {
    await app.open(`/${path}`)
    expect(app.screen(), path).not.toContain('暂无')
    await app.type('请输入关键字搜索', '查无此人\n')
    expect(app.screen(), path).toContain('暂无')
    await app.back()
  }
})

/** Pages of which a company can be chosen, and what is opened there then. */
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

test('all that a page shows is of the company that was chosen there, also in another view', async () => {
  const app = await openApp('pages/profile/profile')
  const company = app.service.sample('company.second')
  for (const [path, view] of ofCompany) {
    await app.open(`/${path}`)
    await app.tap('所属公司')
    const before = app.sent.length
    await app.tap('恒居商务')
    if (view) await app.tap(view)
    // the panel of further filters offers all companies
    const asked = app.sent.slice(before).filter(({ name }) => name !== 'listFiliale')
    const others = asked.filter(({ body }) => !Object.values(body).includes(company))
    expect([asked.length > 0, others], path).toEqual([true, []])
    await app.back()
  }
})
