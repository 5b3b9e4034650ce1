import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import type { Sample } from '../kernel/sample'

/** Approves payment requests of the sample data, pays them on this day, and reviews the payments. */
export function payRequests(sample: Sample, ids: string[], cashDate: string, account = 'account.main') {
  const agreed = { status: 3, ids }
  sample.call(leaseBaseApi.auditRentOtherBill, agreed)
  sample.at(cashDate)
  sample.call(leaseBaseApi.payRentOtherFlow, { ...agreed, cashDate, fkAccountId: sample.id(account) })
  sample.call(leaseBaseApi.reviewRentOtherFlow, agreed)
}
