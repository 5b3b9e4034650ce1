/*
 * Takes one tenant's settlement through its whole course in the opened app: rejected, corrected,
 * approved, paid, rejected in review, paid again and accepted. Each step opens the queue that has
 * the settlement at that stage, so the order is fixed: 70 for the audit, 71 for the correction, 72
 * for the payment and 73 for the review. After a step, the test reads the request that was sent or
 * checks that the row has left the queue.
 */
import { expect, test } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

/** The queues of the tenants' settlements, as the menu opens them. */
const queue = (page: string, code: number) => [page, { queryType: 10, code }] as const

test('a tenant’s refund can be rejected, corrected, approved, paid, returned in review and paid again', async () => {
  const app = await openApp('pages/workbench/workbench')
  const id = app.service.sample('settlement.lease.pending')
  const { data: bill } = await leaseBaseApi.getDetailRentAgreementBill({ reqId: id })
  const name = `${bill.houseNamesAgreement}-${bill.fkTenantNameAgreement}`
  const decide = async (answer: string) => {
    await app.tap('批量审核')
    await app.tap(answer)
    await app.tap('确认审核')
    await app.tap('确定')
  }

  await app.open(...queue('/pagesC/batch/houseClear/batchAudit', 70))
  await app.tap('全选')
  await decide('驳回')
  expect(app.request(leaseBaseApi.auditRentAgreementBill).ids).toContain(id)
  expect(app.screen()).toContain('暂无数据')

  await app.open(...queue('/pagesC/rentHouse/clearRent/clearRent', 71))
  await app.tap(name)
  await app.tap('修 改')
  await app.type('水费', '100')
  await app.tap('提 交')
  await app.tap('确定')
  const { inFeeItemList, realAmount } = app.request(leaseBaseApi.editRentAgreementBillAbort)
  // The total is signed: 100 for water plus 312.4, less the deposit. The audited amount at the end
  // is the same sum seen from the other side, `bill.deposit - 412.4`.
  expect([inFeeItemList[0].amount, realAmount]).toEqual([100, 100 + 312.4 - bill.deposit])
  expect([app.path, app.screen().includes(name)]).toEqual(['pagesC/rentHouse/clearRent/clearRent', false])

  await app.open(...queue('/pagesC/batch/houseClear/batchAudit', 70))
  await app.tap('全选')
  await decide('同意')

  async function pay() {
    await app.open(...queue('/pagesC/batch/houseClear/batchPay', 72))
    await app.tap(name)
    await app.tap('审 核')
    expect(surfaces.toast?.text).toBe('请选择收支日期')
    await app.tap('收支日期')
    await app.tap('确认')
    await app.tap('审 核')
    expect(surfaces.toast?.text).toBe('请选择资金账户')
    await app.tap('收款账户')
    await app.tap('恒居租赁基本户')
    await app.tap('审 核')
    expect(surfaces.toast?.text).toBe('请上传凭证')
    await app.tap('添加图片')
    await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
    await app.tap('审 核')
    await app.tap('确定')
    expect(app.screen()).not.toContain(name)
  }
  // The rejection in the first pass puts the settlement back into the payment queue, where `pay`
  // has to find it with an empty form again; the second pass accepts it.
  for (const answer of ['驳回', '同意']) {
    await pay()
    await app.open(...queue('/pagesC/batch/houseClear/batchReview', 73))
    await app.tap(name)
    expect(app.screen()).toMatch(/水费\s+\+100.00[^]*押金支出\s+-/)
    await app.back()
    await app.tap('全选')
    await decide(answer)
    expect(app.request(newfunctionApi.updateRentFlowStatusByTypeFour).billIds).toContain(id)
    expect(app.screen()).toContain('暂无数据')
  }
  expect((await leaseBaseApi.getDetailRentAgreementBill({ reqId: id })).data).toMatchObject({
    totalAmountSurplus: 0,
    payStatusDesc: '已付款',
    auditAmount: bill.deposit - 412.4,
  })
})
