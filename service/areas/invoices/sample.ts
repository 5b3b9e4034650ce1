/*
 * Fills the sample world with invoice buyers and a series of applications, using the same calls as
 * the pages. It moves the sample's date forward step by step, and the remainders of a running
 * number decide the type, amounts and outcome, so each run with the same leases and date makes the
 * same choices.
 */
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'

export const after = ['contracts']

/** Applications in every state, over more than a year. The newest are pending, and some were never submitted. */
export function fill(sample: Sample) {
  const { today, world } = sample
  const leases = world.by('RentAgreement', 'status', 2).filter(({ priceIssue }) => Number(priceIssue))
  const voucher = 'upload/bill/voucher.svg'

  const buyers = leases
    .filter((_, index) => index % 4 === 0)
    .slice(0, 9)
    .map((lease, index) => ({
      lease,
      // some are made out to a tenant's head office
      companyName: index ? lease.fkTenantName : '上海启明会展服务有限公司（总部统一开票）',
      companyTaxCode: `91310115MA1K${String(40310 + index * 137)}X`,
      email: `fapiao${index + 1}@example.com`,
    }))
  // Fifteen days before the first application, so that the buyers are stored by then.
  sample.at(addDays(today, -400))
  for (const { lease: _, ...buyer } of buyers) sample.call(newfunctionApi.addInvoiceUser, buyer)

  // Makes 35 applications, 11 days apart, with `at` running from 35 down to 1.
  for (let days = 385; days > 0; days -= 11) {
    const at = Math.floor(days / 11)
    // With nine buyers, the factor 4 reaches each of them once in nine steps, and the second term
    // shifts the order between rounds.
    const { lease, ...buyer } = buyers[(at * 4 + Math.floor(at / 9)) % buyers.length]!
    sample.at(addDays(today, -days))
    const { id } = sample.call(workOvertimeApi.addRentInvoiceApply, {
      ...buyer,
      fkCompanyId: lease.fkCompanyId,
      type: at % 3 ? 1 : 2,
      rentPrice: String(lease.priceIssue),
      rentNum: '3',
      propertyPrice: at % 2 ? '260.5' : 0,
      propertyNum: at % 2 ? '3' : 0,
      begDate: sample.today,
      endDate: addDays(sample.today, 89),
      fkHousingName: lease.housingFormList.map((room: { fkHousingName: string }) => room.fkHousingName).join('、'),
      certificateNo: `沪（2019）浦字不动产权第${lease.id.slice(-5)}号`,
      picPaths: at % 2 ? voucher : '',
      memo: lease.fkCompanyAddress,
      status: at % 9 === 2 ? 1 : 2,
    })
    // Drafts can't be decided, and those of the last 60 days stay undecided. That leaves `at` from
    // 6 upwards.
    if (at % 9 === 2 || days < 60) continue
    const rejected = at % 8 === 5
    sample.call(workOvertimeApi.auditRentInvoiceApply, {
      id,
      status: rejected ? '4' : '3',
      finalTotalAmount: 300000,
      finalUsingAmount: sample.call(workOvertimeApi.getDetailRentInvoiceApply, { reqId: id }).accumulate,
      finalPicPaths: rejected ? '' : voucher,
      finalMemo: rejected ? '税号与营业执照不一致，请核对' : '',
    })
    if (at % 10 === 6 && !rejected) sample.call(leaseBaseApi.invoiceCancel, { id })
  }
  sample.at(today)
}
