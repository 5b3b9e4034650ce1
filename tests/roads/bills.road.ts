/*
 * Drives the app as the admin through one chain: overdue rents are collected as a batch, the batch
 * is booked from the flow list to an account, and the flows are reviewed. The total read while
 * collecting is paid, must lower the amount due, and must show again as the selected sum when
 * booking. The order matters, because a later screen lists what an earlier step left there.
 */
import { expect, test } from 'vitest'
import type { BrowserApp } from '../browser'
import { openRoad, tapAll, voucher } from './road'

/**
 * Takes the first amount after the label, across line breaks. Commas go before Number, so
 * "1,234.50" gives 1234.5; without a match the result is 0.
 */
const due = async ({ screen }: BrowserApp) => {
  const [, amount = ''] = (await screen()).match(/截止本月应收（元）[^]*?([\d,]+\.\d\d)/) ?? []
  return Number(amount.replaceAll(',', ''))
}

test('fifteen overdue rents of three tenants are collected together, booked and reviewed', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { page, screen, tap, type } = app
  const upload = async () => {
    // The listener must be set before the tap that opens the chooser, and it serves one upload.
    page.once('filechooser', (chooser) => chooser.setFiles(voucher))
    await tap('添加图片')
  }
  const before = await due(app)

  await tapAll(app, '截止本月应收（元）', '已逾期', '批量收款')
  const bills = page.getByRole('checkbox', { name: /^东城12\d\d 第\d期租金账单$/ })
  expect(await bills.count()).toBe(15)
  for (const bill of await bills.all()) await bill.tap()
  await tap('确认收款')
  const [, total = ''] = (await screen()).match(/账单金额\s+￥([\d,.]+)/) ?? []
  const amount = Number(total.replaceAll(',', ''))
  await type('客户支付金额', String(amount))
  await upload()
  await tap('全部收款')
  await type('批量收款汇总名称', '年底补交房租')
  await tapAll(app, '确认提交', '确定')
  await expect.poll(() => bills.count()).toBe(0) // after the success message
  await tap('返回')
  expect(await due(app)).toBeCloseTo(before - amount, 2)

  await tapAll(app, '流水批量收款', '所属公司', '上海恒居房屋租赁有限公司')
  await type('请输入关键字搜索', '东城12')
  await tapAll(app, '搜索', '全选')
  expect(await screen()).toMatch(new RegExp(`已选择\\s*15\\s*条[^]*已选金额：￥${total}`))
  await tapAll(app, '批量收款', '资金账户', '恒居租赁基本户')
  await upload()
  await tapAll(app, '确认提交', '确定', '返回')

  await tap('收款流水复核')
  await type('请输入关键字搜索', '东城12')
  await tapAll(app, '搜索', '全选', '批量审核', '确认审核', '确定')
  expect(await screen()).toContain('暂无数据')
  expect(app.faults).toEqual([])
})
