/*
 * Builds example settlements by sending requests through `sample.call` on backdated days, so that
 * each one goes through submission, approval and payment in that order. `settle` takes one
 * contract along this path and returns once the wanted step is reached; the code around it chooses
 * contracts, steps and days. The day is shared through `sample.at`, so it is set before the calls
 * and put back to today at the end.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { billTypes, type Side } from '../../../src/records/billPlan'
import type { Sample } from '../../kernel/sample'
import { billsOf, sides } from '../../model/contractBills'
import type { Contract } from '../../model/stored'
import { subjects } from '../../model/subjects'
import { voucher } from './sampleSheets'

/**
 * The order carries meaning: `settle` compares positions, and steps before 'review' stop before
 * the payment. A new step has to be inserted on the proper side of 'review'.
 */
const steps = ['pending', 'rejected', 'agreed', 'review', 'done'] as const
type Step = (typeof steps)[number]

/** The endpoints that submit, approve and pay a settlement. */
export const settlementEndpoints = {
  lease: {
    settle: newfunctionApi.createRentAgreementBillAbort,
    audit: leaseBaseApi.auditRentAgreementBill,
    cash: leaseBaseApi.cashRentAgreementBill,
  },
  owner: {
    settle: newfunctionApi.createRentContractBillAbort,
    audit: newfunctionApi.auditRentContractBill,
    cash: newfunctionApi.cashRentContractBill,
  },
}

/** Settlements of tenants and owners at every step, from the approval to the review. */
export function fillSettlements(sample: Sample) {
  const { today, world } = sample
  const day = (ago: number) => dayjs(today).subtract(ago, 'day').format('YYYY-MM-DD')
  const line = (name: string, amount: number, memo = '') => {
    // The name must be exactly that of a subject in the world; an unknown one makes the
    // destructuring throw.
    const { id } = subjects(world).find((subject) => subject.name === name)!
    return { id, name, amount: String(amount), memo }
  }

  function settle(side: Side, step: Step, contract: Contract, ago: number) {
    sample.at(day(ago))
    const deposit = Number(contract.deposit)
    // most owners give back more of the deposit than they are still owed
    const rent = step === 'agreed' ? line('业主租金', 2 * deposit, '最后两个月') : line('业主租金', 1200, '最后十二天')
    // With a deposit of 3000, an owner at 'agreed' gets 3000 in and 6000 out, so 3000 is left to
    // pay. At the other steps it is 3000 in against 1200 out.
    const lines =
      side === 'lease'
        ? {
            inFeeItemList: [line('水费', 86.5, '7 吨'), line('电费', 312.4, '上月抄表至今')],
            outFeeItemList: [line('押金支出', deposit)],
          }
        : { inFeeItemList: [line('押金收入', deposit)], outFeeItemList: [rent] }
    const account = {
      objPersonAccountMemo: '中国工商银行上海云栖路支行',
      objPersonAccountName: contract[`${sides[side].person}Name`],
      objPersonAccountNo: '6222021001098765432',
    }
    const form = {
      id: contract.id,
      abortDate: day(ago),
      memo: '房屋已验收，钥匙已交还',
      picPaths: 'upload/room/living.svg',
    }
    const { settle, audit, cash } = settlementEndpoints[side]
    sample.call(settle, { ...form, ...lines, ...account })
    // Takes the first settlement found for the contract. `open` therefore skips contracts that
    // already have one, or the older bill would be marked and approved here.
    const { id } = billsOf(world, side, contract.id).find(({ type }) => type === billTypes.settlement)!
    sample.mark(`settlement.${side}.${step}`, id)
    if (step === 'pending') return
    const memo = step === 'rejected' ? '电费读数与照片不一致，请重新核对' : '同意'
    sample.call(audit, { ids: [id], status: step === 'rejected' ? '4' : '3', memo })
    // 'rejected' and 'agreed' end here, since both were completed by the audit call.
    if (steps.indexOf(step) < steps.indexOf('review')) return
    const account2 = world.all('RentAccount').find(({ fkCompanyId }) => fkCompanyId === contract.fkCompanyId)!
    // `ago - 1` is one day after the settlement: one made 8 days ago has a cash date 7 days ago.
    const paid = { cashDate: day(ago - 1), fkAccountId: account2.id, fkAccountName: account2.name, picPaths: voucher }
    sample.call(cash, { ids: [id], status: '3', memo: '', ...paid })
    if (step !== 'done') return
    // The cash call has just booked a payment for this bill, so the last one is the one to review.
    const flow = world.by('Payment', 'billId', id).at(-1)!
    sample.call(newfunctionApi.updateRentFlowStatusByTypeFour, { ids: [flow.id], billIds: [id], status: '3', memo: '' })
  }

  // Offers contracts that have a deposit other than zero and no settlement yet. The two contracts
  // marked as ended are kept out as well.
  const open = (side: Side) =>
    world
      .by(sides[side].kind, 'status', 3)
      .filter(
        ({ id, deposit }) =>
          Number(deposit) && !billsOf(world, side, id).some(({ type }) => type === billTypes.settlement),
      )
      .filter(({ id }) => ![sample.id('lease.ended'), sample.id('contract.ended')].includes(id))
  // Leases that no other agreement names in `reletAgreementId` come first and so take the early
  // entries of `order`; the others only fill up.
  const left = open('lease').filter(({ id }) => !world.by('RentAgreement', 'reletAgreementId', id).length)
  const stayed = open('lease').filter((lease) => !left.includes(lease))
  const leases = [...left, ...stayed]
  // The seven steps fall on days 14, 12, 10 and so on down to 2 days ago. With fewer leases, the
  // last steps are skipped.
  const order: Step[] = ['pending', 'agreed', 'rejected', 'review', 'done', 'pending', 'agreed']
  for (const [index, step] of order.entries()) if (leases[index]) settle('lease', step, leases[index], 14 - 2 * index)

  for (const contract of open('owner').slice(0, 1)) settle('owner', 'review', contract, 5)

  // some owners need their flats themselves
  const flats = world
    .by('RentContract', 'status', 2)
    .filter(({ fkCompanyId, periodVal }) => fkCompanyId === sample.id('company.second') && Number(periodVal) === 3)
  // At most three flats, because the list of steps below has three entries. The first contract
  // ends 12 days ago and is settled 8 days ago, the last one 10 and 6 days ago.
  for (const [index, { id: reqId }] of flats.slice(-3).entries()) {
    const abortDate = day(12 - index)
    sample.at(abortDate)
    const dates = { abortDate, abortDateRent: abortDate, abortDateProperty: abortDate }
    sample.call(leaseApi.updateRentContractStatus, { reqId, ...dates, memo: '业主收回自住' })
    // The contract is read from the world again, so that `settle` works with its state after the
    // status call.
    settle('owner', (['pending', 'agreed', 'rejected'] as const)[index]!, world.need('RentContract', reqId), 8 - index)
  }
  sample.at(today)
}
