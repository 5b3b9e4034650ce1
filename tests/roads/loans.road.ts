/*
 * Takes a borrowed and a lent loan through their lives. Both tests begin with the same loan of
 * 9000 and continue on its page; from there the first pays an instalment and repays the rest
 * early, and the second has a collection refused and corrected. Reviews and payments happen on
 * other pages of the menu, so the tests leave the loan and find it again by the person's name.
 */
import { expect, test } from 'vitest'
import type { BrowserApp } from '../browser'
import { openRoad, tapAll, voucher } from './road'

/** Fills in a loan over three months, looks at its plan, saves it, locks it and opens it again. */
async function begin(app: BrowserApp, side: '借入' | '借出', person: string) {
  const { type, at, screen } = app
  await tapAll(app, '借还款', '记一笔', side, '所属公司', '上海恒居房屋租赁有限公司', '借款对象', '其他', person)
  await type('借款本金', '9000')
  await type('借款期数', '3')
  await type('年利率', '12')
  await type('账单日', '10')
  await tapAll(app, '还款方式', '等额本金', '下一步', side === '借入' ? '还款账单' : '收款账单')
  // The principal is 9000 / 3 = 3000 a month. At 12% a year, or 1% a month, the third instalment
  // bears interest on the last 3000, which is 30, and comes to 3030.
  expect(await screen()).toMatch(/3期、[^]*￥3,000.00[^]*￥30.00[^]*￥3,030.00/)
  await tapAll(app, '提 交', '确定')
  await at('pagesC/borrow/borrow')
  await tapAll(app, side, '草稿', person, person, '锁定', '确定')
  await at('pagesC/borrow/borrowList')
  // Ends on the page of the locked loan, where both tests go on.
  await tapAll(app, '返回', '锁定', person, person)
}
/** The button of the first bill that has one. */
async function tapFirst({ page, settle }: BrowserApp, name: string) {
  // Several bills can have this button, and a tap on a locator with more than one match would
  // throw.
  await page.getByRole('button', { name }).first().tap()
  await settle()
}
/** Returns from a loan to the menu. */
const leave = (app: BrowserApp) => tapAll(app, '返回', '返回', '返回')

test('a loan is received, its first instalment approved and paid, and the rest repaid early', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, page, screen, tap, type } = app
  const person = '马师傅（油漆）'
  /** approves and pays an instalment */
  async function pay(kind: string, amount: string) {
    // Starts on the loan's page and ends at the list of loans, so the caller has to open the
    // person and the loan again.
    await leave(app)
    await tapAll(app, '借款审核', kind, amount, '批量审核', '确认审核', '确定', '返回')
    await tapAll(app, '借款支付', amount, '付 款', '资金账户', '恒居租赁基本户')
    page.once('filechooser', (chooser) => chooser.setFiles(voucher))
    await tapAll(app, '添加图片', '确认提交', '确定', '返回', '借还款')
  }
  await begin(app, '借入', person)
  await tapAll(app, '收款登记', '收款登记申请', '确认提交', '确定')
  await expect.poll(screen).toMatch(/已收金额\s+￥9,000.00[^]*待审核/)
  await tap('返回')

  await tapFirst(app, '去支付')
  await type('支付利息', '95.5')
  await tapAll(app, '确认支付', '确定')
  await at('pagesC/borrow/detail')
  // 3000 principal and the 95.50 interest typed above.
  await pay('还款账单', '￥3,095.50')
  await tapAll(app, person, person)
  expect(await screen()).toMatch(/1期、[^]*已付款[^]*￥3,095.50/)

  await tap('提前还款')
  await type('提前还款违约金：', '50')
  await tapAll(app, '提前还款日期', '确认', '确认提交', '确定')
  await at('pagesC/borrow/detail')
  // The open principal of 9000 - 3000 = 6000 and the fee of 50.
  await pay('提前还款账单', '￥6,050.00')
  await tapAll(app, person, person)
  // Both payments together: 3095.50 + 6050 = 9145.50.
  expect(await screen()).toMatch(/未还\s+￥0.00[^]*应还￥9,145.50/)
  expect(app.faults).toEqual([])
})

test('a loan is given, and a collection for it refused and corrected', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, screen, tap, type } = app
  const person = '刘师傅（木工）'
  await begin(app, '借出', person)
  await tapFirst(app, '收款登记')
  await tap('收款登记申请')
  await type('到账金额本金', '3000')
  await type('到账金额利息', '90')
  await tapAll(app, '确认提交', '确定', '返回')
  await leave(app)
  await tapAll(app, '借款收款', '￥3,090.00', '收 款', '驳回')
  await type('请输入', '实际到账3000元')
  await tapAll(app, '确认提交', '确定', '返回', '借款收款退回', person)
  expect(await screen()).toContain('实际到账3000元')
  await tap('修 改')
  await type('客户支付金额', '3000')
  // The parts have to add up to the money received: 2910 and the 90 interest entered before make
  // 3000.
  await type('到账金额本金', '2910')
  await tapAll(app, '提 交', '确定')
  await at('pagesC/batch/borrow/returnReceive/index')
  expect(await screen()).not.toContain(person)
  await tapAll(app, '返回', '借款收款')
  expect(await screen()).toContain('￥3,000.00')
  expect(app.faults).toEqual([])
})
