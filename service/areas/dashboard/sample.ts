/*
 * Fills the sample with expense requests. For every row of a table it sets the sample to the row's
 * day, files a bill as the administrator and has a finance colleague decide on it, both through
 * the service's own endpoints. Day and user are state of the sample, so they are set before the
 * calls that depend on them.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'
import { signIn } from '../../kernel/session'

export const after = ['expenses', 'office']

const requests: [daysAgo: number, amount: number, memo: string, status: 3 | 4, answer: string][] = [
  [9, 320, '东城大堂绿植季度养护', 3, ''],
  [3, 1860, '样板间拍摄与修图', 4, '金额与发票不符，请核对后重新提交'],
  [1, 540, '空置房间深度保洁三间', 3, '请于本周内付款'],
]

/** A colleague decides on some requests of the administrator, who gets messages about it. */
export function fill(sample: Sample) {
  const { root, world, today } = sample
  const admin = signIn(root, root.need('User', world.user.id))
  const colleague = signIn(root, root.need('User', world.need('EnterpriseEmp', sample.id('staff.finance')).fkUserId))
  const like = world.by('RentOtherBill', 'fkFeeItemName', '日常维修')[0]!

  for (const [daysAgo, applyAmount, billMemo, status, memo] of requests) {
    const billDate = addDays(today, -daysAgo)
    sample.at(billDate)
    sample.as(admin)
    const line = { ...like, billDate, applyAmount, otherAmount: 0, billMemo, billActive: billMemo }
    const { fkCompanyId, fkCompanyName } = like
    sample.call(leaseBaseApi.addRentOtherBillNew, {
      billDate,
      fkCompanyId,
      fkCompanyName,
      type: 2,
      status: 2,
      feeFormList: [line],
    })
    sample.as(colleague)
    // The bill to decide on is found as the last row, so nothing may add another one in between.
    sample.call(leaseBaseApi.auditRentOtherBill, { status, memo, ids: [world.all('RentOtherBill').at(-1)!.id] })
  }
  // Later steps would otherwise inherit the day and user of the last request.
  sample.at(today)
  sample.as(admin)
}
