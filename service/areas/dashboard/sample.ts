import type { Endpoint } from '../../../src/api/endpoints'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'
import { signIn } from '../../kernel/session'
import type { Doc } from '../../kernel/store'

export const after = ['expenses', 'office']

/** A colleague decides some of what the administrator has handed in, who is told of it. */
export function fill(sample: Sample) {
  const { root, world, today } = sample
  const admin = root.need('User', world.user.id)
  const colleague = root.need('User', world.need('EnterpriseEmp', sample.id('staff.finance')).fkUserId)
  const requests = (kind: string): Doc[] =>
    world.by(kind, 'status', 2).filter(({ fkProcessLevel }) => fkProcessLevel === 1)

  function decide(daysAgo: number, endpoint: Endpoint<any>, bill: Doc, status: 3 | 4, memo = '') {
    sample.at(addDays(today, -daysAgo))
    sample.as(signIn(root, colleague))
    sample.call(endpoint, { status, memo, ids: [bill.id] })
  }
  const [first, second] = requests('RentOtherBill')
  decide(2, leaseBaseApi.auditRentOtherBill, first!, 3)
  decide(1, leaseBaseApi.auditRentOtherBill, second!, 4, '金额与发票不符，请核对后重新提交')
  decide(1, leaseBaseApi.auditRentNovationBill, requests('RentNovationBill')[0]!, 3)
  sample.at(today)
  sample.as(signIn(root, admin))
}
