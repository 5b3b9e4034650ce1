import { billTypes, billNames } from '../../src/records/billPlan'
import { contractStates } from '../../src/records/contract'
import { addDays, monthEnd } from '../../src/records/term'
import { getDiffDays } from '../../src/utils/common'
import { decimal, round, sum } from '../../src/utils/money'
import type { World } from '../kernel/world'
import { amounts, billOf } from './bills'
import { billsOf, dueOf, settlementOf } from './contractBills'
import { endedBy } from './refunds'
import type { Contract, ContractBill, Payment } from './stored'

const earliest = (days: (string | undefined)[]) => days.filter(Boolean).sort()[0]!
const latest = (days: (string | undefined)[]) => days.filter(Boolean).sort().at(-1)!

/** The first day on which an open bill is late. Its days of grace begin when it is planned, or known to whoever pays it. */
export const lateFrom = ({ configDelayDay, lockDate }: Contract, { payDateCreate }: ContractBill): string =>
  addDays(latest([payDateCreate, lockDate]), decimal(configDelayDay).toNumber() + 1)

/** What has been paid of a bill by the end of each day, by the day that people say, whenever it was written down. */
function byDay(payments: readonly Payment[]) {
  let paid = 0
  return payments
    .filter(({ stage }) => stage !== 'returned')
    .map((payment) => ({ payment, day: payment.payDate || payment.cashDate || payment.createTime.slice(0, 10) }))
    .sort((a, b) => a.day.localeCompare(b.day))
    .map(({ payment, day }) => ({ day, paid: (paid = sum([paid, payment.planAmount, payment.deductionAmount])) }))
}

/** The day on which a settlement ended what payments had left of a bill. */
function settledOn(
  w: World,
  lease: Contract,
  bill: ContractBill,
  amount: number,
  last?: { day: string; paid: number },
) {
  const settlement = settlementOf(w, 'lease', lease.id)
  const { paid, off } = endedBy(w, 'lease', settlement, bill)
  if (!settlement || !(paid || off) || sum([last?.paid, paid, off]) < amount) return
  return latest([settlement.coveredOn, last?.day])
}

/** The days on which a bill was late, until its last part was paid. */
function lateDays(w: World, lease: Contract, bill: ContractBill) {
  const { amount } = dueOf('lease', lease, bill)
  const from = lateFrom(lease, bill)
  if (amount <= 0) return { from, until: '' }
  const payments = w.fold('Payment', 'billId', bill.id, byDay)
  const last = payments.find(({ paid }) => paid >= amount)?.day
  return { from, until: earliest([last, w.today, lease.abortDate, settledOn(w, lease, bill, amount, payments.at(-1))]) }
}

/** What a charge is read from beside its lease: the day, and a bill with what was paid on it. */
export const chargedFor = (w: World, { lateBillId, contractId }: ContractBill) => [
  w.today,
  w.get('RentAgreementBill', lateBillId),
  w.fold('Payment', 'billId', lateBillId, byDay),
  settlementOf(w, 'lease', contractId),
]

/** What a lease asks for the days on which a bill was late. */
export function chargeOf(w: World, lease: Contract, charge: ContractBill) {
  const late = w.get('RentAgreementBill', charge.lateBillId)
  if (!late || !decimal(lease.delayAmount).gt(0)) return { amount: 0 }
  const { from, until } = lateDays(w, lease, late)
  const [first, last] = [latest([from, charge.billDate]), earliest([until || '0', charge.lateTo])]
  const days = first <= last ? getDiffDays(first, last)! + 1 : 0
  const { memo = late.billMemo } = dueOf('lease', lease, late)
  return {
    amount: round(decimal(lease.delayAmount).times(days).toFixed()),
    memo: `${late.billName} ${memo} 逾期${days}天`,
  }
}

/**
 * Writes the charges that a bill has come to, one for each month in which it was late, so that no month grows after its
 * end (`lateTo`). Those that were waived are the last.
 */
export function writeCharges(w: World, lease: Contract, bill: ContractBill) {
  if (lease.status === contractStates.draft || bill.type === billTypes.settlement || bill.type === billTypes.late)
    return
  if (!decimal(lease.delayAmount).gt(0)) return
  const { from, until } = lateDays(w, lease, bill)
  if (from > until) return
  const charges = w.by('RentAgreementBill', 'lateBillId', bill.id)
  if (charges.some(({ waived, restWaived }) => waived || restWaived)) return
  let next = charges.length ? latest([...charges.map((one) => addDays(one.lateTo!, 1)), from]) : from
  for (; next <= until; next = addDays(monthEnd(next), 1))
    w.add('RentAgreementBill', {
      contractId: lease.id,
      lateBillId: bill.id,
      lateTo: monthEnd(next),
      type: billTypes.late,
      billName: billNames[billTypes.late],
      periodNum: bill.periodNum,
      billDate: next,
      payDateCreate: next,
    })
}

/** Every day may make more of the bills that are open late. */
export function chargeOverdue(w: World) {
  const leases = w
    .by('RentAgreement', 'status', contractStates.locked)
    .filter(({ delayAmount }) => decimal(delayAmount).gt(0))
  for (const lease of leases)
    for (const bill of billsOf(w, 'lease', lease.id))
      // what is paid has come to its charges with the payment
      if (bill.payDateCreate < w.today && amounts(w, billOf(w, bill.id)).open > 0) writeCharges(w, lease, bill)
}
