/*
 * Walks two contracts through the app from the admin's menu. The tenant's lease is first renewed
 * as a draft, which is deleted, and then exchanged for another room, which leads to a settlement
 * that is reviewed and paid out. The owner's contract is saved, locked, and its deposit requested
 * for payment. Each test is one chain, where a screen offers what the steps before it have
 * produced, so steps can't be reordered freely.
 */
import { expect, test } from 'vitest'
import { openRoad, tapAll, voucher } from './road'

test('a tenant renews a lease, then changes rooms instead and gets the deposit back', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, page, screen, tap, type } = app
  const list = 'pagesB/rentContarct/index'
  // Needs the open list of leases. It picks the state first and then searches by the tenant's
  // name, so it is called again for every state and after each return to the list.
  async function find(state: string) {
    await tap(state)
    await type('请输入关键字搜索', '白露')
    await tap('搜索')
  }

  await tapAll(app, '出租合约', '东城109', '续租', '1年期', '签约日期', '确认')
  await type('每月租金（元）', '10000')
  await tapAll(app, '下一步', '提 交', '确定')
  await at(list)
  await find('草稿')
  // [^]* also crosses line breaks, so room, rent and mark must follow each other in this order.
  expect(await screen()).toMatch(/东城109[^]*10,000.00[^]*【续】/)
  await tapAll(app, '东城109', '删除', '确定')
  await at(list)

  await find('在租')
  await tapAll(app, '东城109', '换房', '继续')
  await type('水费', '100')
  await tapAll(app, '提 交', '确定')
  await at('pagesB/rentContarct/addContinue')
  await tap('合约房源')
  await type('请输入关键字搜索', '东城1001')
  await tapAll(app, '搜索', '单元东城1001', '确认选择', '1年期', '签约日期', '确认')
  await type('每月租金（元）', '12000')
  await tapAll(app, '下一步', '提 交', '确定')
  await at(list)
  await find('草稿')
  expect(await screen()).toMatch(/东城1001[^]*【换】/)
  await find('历史')
  await tapAll(app, '东城109', '结算账单')
  const back = '15,580.00' // the deposit minus the water and the rent that is open until today
  // The same figure finds the settlement in the review below, and must show once more after the
  // payment.
  expect(await screen()).toContain(`账单金额：${back}`)

  await tapAll(app, '返回', '返回', '租客结算审核', `￥${back}`, '批量审核', '确认审核', '确定')
  expect(await screen()).not.toContain('白露')
  await tapAll(app, '返回', '租客结算收付款', '东城109-白露', '收支日期', '确认', '收款账户', '恒居租赁基本户')
  page.once('filechooser', (chooser) => chooser.setFiles(voucher))
  await tapAll(app, '添加图片', '审 核', '确定')
  await at('pagesC/batch/houseClear/batchPay')
  await tapAll(app, '返回', '租客结算复核')
  expect(await screen()).toContain(back)

  await tapAll(app, '返回', '出租房源')
  await type('请输入房源关键词', '东城109')
  await tapAll(app, '搜索', '东城109')
  // Moving out has to free the old room.
  expect(await screen()).toContain('空置')
  expect(app.faults).toEqual([])
})

test('an owner’s contract is added, locked and its first payment requested', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, screen, type } = app
  await tapAll(app, '业主合约', '新增合约', '出租方', '徐国梁', '承租方', '上海恒居房屋租赁有限公司')
  await tapAll(app, '选择房源', '云栖创意园1栋1单元云栖301', '确认选择', '付租周期', '半年付')
  await type('每月租金（元）', '10000')
  await type('押金（元）', '20000')
  await type('物业管理费', '1')
  await type('垃圾处理费', '0')
  await tapAll(app, '下一步', '保 存', '确定')
  await at('pagesB/delegateContarct/index')

  await tapAll(app, '返回', '批量锁定', '云栖301', '批量锁定', '确定', '返回', '交房租', '押金')
  await type('请输入关键字搜索', '徐国梁')
  await tapAll(app, '搜索', '押金账单', '发起付款申请', '确认提交', '确定')
  await at('pagesD/bill/payBill/batchPayBill')
  // A requested bill leaves the list of bills to pay, and turns up in the review with the 20000
  // typed as deposit.
  expect(await screen()).not.toContain('云栖301')
  await tapAll(app, '返回', '汇总单审核')
  expect(await screen()).toMatch(/云栖301押金支出付款[^]*20,000.00/)
  expect(app.faults).toEqual([])
})
