/*
 * Follows money out of an account in two ways: a single repair bill, and many rents gathered on
 * one sheet. Both pass through entry, approval and payment on separate pages of the menu, and an
 * item is found on the next page by its amount or name. The first test compares the account's
 * balance before and after, the second carries the sheet's total from page to page.
 */
import { expect, test } from 'vitest'
import { openRoad, tapAll, voucher } from './road'

test('a repair invoice is entered, approved, paid and reviewed, and lowers the account’s balance', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, page, screen, tap, type } = app
  // Starts and ends at the menu. It opens the form for a transfer just to read the balance shown
  // with the account, and leaves without saving. Without a match the balance would be 0.
  async function held() {
    await tapAll(app, '内部转账', '记一笔', '所属公司', '上海恒居房屋租赁有限公司', '转出账户')
    const [, balance = ''] = (await screen()).match(/恒居租赁基本户\s+余额：￥([\d,.]+)/) ?? []
    await tapAll(app, '返回', '返回', '返回')
    return Number(balance.replaceAll(',', ''))
  }
  const before = await held()

  await tapAll(app, '付款申请', '记一笔', '所属公司', '上海恒居房屋租赁有限公司', '账单对象', '其他', '张师傅（水电）')
  await tapAll(app, '账单科目', '日常维修')
  await type('支付金额', '860.50')
  await type('开户行', '招商银行')
  await type('备注说明', '更换水泵')
  await tapAll(app, '保存提交', '确定')
  await at('pagesC/noHouseBill/pay/index')

  await tapAll(app, '返回', '其他账单审核', '张师傅（水电）')
  expect(await screen()).toContain('更换水泵')
  await tapAll(app, '返回', '￥860.50', '批量审核', '确认审核', '确定')
  // The list is loaded again after the approval, so the bill may still show for a moment.
  await expect.poll(screen).not.toContain('￥860.50')

  await tapAll(app, '返回', '其他流水付款', '所属公司', '上海恒居房屋租赁有限公司', '￥860.50', '批量付款')
  await tapAll(app, '资金账户', '恒居租赁基本户')
  page.once('filechooser', (chooser) => chooser.setFiles(voucher))
  await tapAll(app, '添加图片', '确认提交', '确定')
  await expect.poll(screen).not.toContain('￥860.50') // the dialog with the total also takes a while to close

  await tapAll(app, '返回', '其他流水复核', '￥860.50', '批量审核', '确认审核')
  await tap('返回')
  expect(await held()).toBeCloseTo(before - 860.5, 2)
  expect(app.faults).toEqual([])
})

test('twenty rents on one sheet, one of them adjusted, are approved and paid', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, page, screen, tap, type } = app

  await tapAll(app, '批量汇总', '所属公司', '恒居商务空间运营（上海）有限公司', '业主租金', '调整金额')
  await type('调整金额：', '5000')
  await tapAll(app, '确认调整', '全选')
  const [, count, total = ''] = (await screen()).match(/已选择(\d+)条[^]*已选金额：￥([\d,.]+)/) ?? []
  // If the text was not found, count is undefined and becomes NaN, which fails here too.
  expect(Number(count)).toBeGreaterThanOrEqual(20)
  await tap('批量汇总')
  await type('汇总表名称：', '一月业主租金')
  await tapAll(app, '保存提交', '确定', '返回')

  await tapAll(app, '汇总单审核', '一月业主租金')
  const [, amount = ''] = (await screen()).match(/总金额：￥([\d,.]+)/) ?? []
  // The sum shown while selecting and the sheet's total must differ, as one rent was adjusted.
  // From here on the sheet's amount counts, kept as text with its commas, just as the later pages
  // show it.
  expect(amount).not.toBe(total)
  await tapAll(app, '单一审核', '确认审核', '确定')
  await at('pagesD/gather/audit/index')
  await tapAll(app, '返回', '发起支付', '一月业主租金', '全选')
  expect(await screen()).toContain(`已选金额：￥${amount}`)
  await tapAll(app, '审 核', '确认提交', '确定')
  await at('pagesD/gather/send/index')
  await tapAll(app, '返回', '汇总支付审核', '一月业主租金', '提 交', '确认提交', '确定')
  await at('pagesD/gather/pay/index')

  await tapAll(app, '返回', '租金记账', `￥${amount}`, '付 款', '资金账户', '恒居商务一般户')
  page.once('filechooser', (chooser) => chooser.setFiles(voucher))
  await tapAll(app, '添加图片', '确认提交', '确定', '返回')
  await tap('发起支付')
  // The whole amount has moved to the paid side, with nothing left open.
  expect(await screen()).toMatch(new RegExp(`一月业主租金[^]*已付\\s*${amount}\\s*未付\\s*0.00`))
  expect(app.faults).toEqual([])
})
