/*
 * Follows one payment request over five phones, from setting up its process to the list of
 * requests that can be paid, where it stops short of paying. The steps build on each other: the
 * process is saved before the clerk submits, and the approvals follow the order of its levels. The
 * same login plays manager, clerk, second approver and cashier; only the first approver has
 * another.
 */
import { expect, test } from 'vitest'
import type { BrowserApp } from '../browser'
import { openRoad } from './road'

const payee = '安居易房产经纪'
const asked = '￥4,900.00'

/** Functions to search for the payee's pending requests, and to approve them. */
async function search(phone: BrowserApp) {
  await phone.type('请输入关键字搜索', payee)
  await phone.tap('搜索')
  return phone.screen()
}
async function agree(phone: BrowserApp) {
  expect(await search(phone)).toContain(asked)
  for (const text of ['全选', '批量审核', '确认审核', '确定']) await phone.tap(text)
  expect(await phone.screen()).toContain('暂无数据')
}

test('a payment request is approved by the two people of its process before it can be paid', async () => {
  const manager = await openRoad('pagesA/dynamicFlow/index', 'admin')
  await manager.tap('付款申请')
  await manager.type('级数名称：', '主管审核')
  await manager.tap('在1级后添加')
  for (const name of ['林晓(13800138000)', '周敏(13800138001)']) {
    // `tap` takes the last visible match, so the first name goes to level 2 and the second to
    // level 1.
    await manager.tap('审核对象：：请选择') // first for the last level
    await manager.tap(name)
    await manager.tap('确认')
  }
  await manager.tap('保 存')
  await manager.tap('确定')
  await manager.at('pagesA/dynamicFlow/index')
  expect(await manager.screen()).toMatch(/已配置\s*付款申请/)

  const clerk = await manager.openPhone('pagesC/noHouseBill/pay/index', 'admin')
  await clerk.tap(payee)
  await clerk.tap('保存提交')
  await clerk.tap('确定')

  const second = await manager.openPhone('pagesC/batch/finance/batchAudit', 'admin')
  expect(await search(second)).not.toContain(asked)
  const first = await manager.openPhone('pagesC/batch/finance/batchAudit', 'member')
  await agree(first)
  // This phone searched before the first approval and found nothing, so `agree` has to search
  // again.
  await agree(second)
  const cashier = await manager.openPhone('pagesC/batch/finance/batchPay', 'admin')
  expect(await search(cashier)).toContain(asked)
  expect([manager, clerk, first, second, cashier].flatMap(({ faults }) => faults)).toEqual([])
})
