import { billNames, billTypes } from '../../src/records/billPlan'
import { contractStates } from '../../src/records/contract'
import { addDays, monthEnd } from '../../src/records/term'
import { getDiffDays } from '../../src/utils/common'
import { decimal, minus, round, sum } from '../../src/utils/money'
import type { World } from '../kernel/world'
import { amounts, billOf, livePayments } from './bills'
import { billsOf, lastDay, owedOnPlan, settlementOf } from './contractBills'
import { canBeCorrected } from './documents'
import { coveredParts, depositRefund } from './refunds'
import type { Contract, ContractBill, Payment } from './stored'

const earliest = (days: (string | undefined)[]) => days.filter(Boolean).sort()[0]!
const latest = (days: (string | undefined)[]) => days.filter(Boolean).sort().at(-1)!

/**
 * The first overdue day of an open bill. The days of grace begin on its planned day, or when the contract was locked if
 * that was later. For the deposit after a renewal or move, they begin on the lease's first day at the earliest: until
 * then the company holds the former deposit, unless that is another tenant's.
 */
export function lateFrom(w: World, contract: Contract, { type, payDateCreate }: ContractBill): string {
  const { id, begDate, lockDate, configDelayDay, reletAgreementId, replaceAgreementId } = contract
  const follows = type === billTypes.deposit && (reletAgreementId || replaceAgreementId)
  const isHeld = follows && !w.by('Signing', 'contractId', id).at(-1)?.otherTenant
  return addDays(latest([payDateCreate, lockDate, isHeld ? begDate : '']), decimal(configDelayDay).toNumber() + 1)
}

/** The last day of the lease whose settlement pays a part of a payment. The company has held that money since. */
function heldSince(w: World, { deductionBillId }: Payment) {
  const settlement = w.get('RentAgreementBill', deductionBillId)
  const lease = w.get('RentAgreement', settlement?.contractId)
  return lease && lastDay(lease)
}

/**
 * The amount paid on a bill by the end of each day. A payment counts from its entered day, often that of the entry, or
 * from the day on which the money arrived if that was earlier.
 */
function paidByDay(w: World, billId: string) {
  let paid = 0
  return livePayments(w, billId)
    .flatMap((payment) => {
      const { planAmount, deductionAmount, payDate, cashDate, createTime } = payment
      const day = earliest([payDate, cashDate]) || createTime.slice(0, 10)
      return [
        { day, amount: planAmount },
        { day: earliest([day, heldSince(w, payment)]), amount: deductionAmount },
      ]
    })
    .filter(({ amount }) => amount)
    .sort((a, b) => a.day.localeCompare(b.day))
    .map(({ day, amount }) => ({ day, paid: (paid = sum([paid, amount])) }))
}

/** The part of a bill that a settlement covers. Of the deposit that is the unpaid part, which is no longer due. */
function coveredBy(w: World, settlement: ContractBill | undefined, bill: ContractBill, amount: number) {
  if (bill.type === billTypes.deposit && settlement?.covers)
    return canBeCorrected(settlement) ? 0 : minus(amount, depositRefund('lease', settlement))
  const { paid, off } = coveredParts(w, 'lease', settlement, bill)
  return sum([paid, off])
}

/** The day on which a settlement covered the rest of a bill. */
function settledOn(
  w: World,
  lease: Contract,
  bill: ContractBill,
  amount: number,
  last?: { day: string; paid: number },
) {
  const settlement = settlementOf(w, 'lease', lease.id)
  const covered = coveredBy(w, settlement, bill, amount)
  if (!settlement || !covered || sum([last?.paid, covered]) < amount) return
  return latest([settlement.coveredOn, last?.day])
}

/** The overdue days of a bill, until its last part was paid. */
function lateDays(w: World, lease: Contract, bill: ContractBill) {
  const { amount } = owedOnPlan('lease', lease, bill)
  const from = lateFrom(w, lease, bill)
  if (amount <= 0) return { from, until: '' }
  const payments = paidByDay(w, bill.id)
  const last = payments.find(({ paid }) => paid >= amount)?.day
  return { from, until: earliest([last, w.today, lease.abortDate, settledOn(w, lease, bill, amount, payments.at(-1))]) }
}

/**
 * The records on which a late charge depends, besides its lease: the day, the late bill with its payments, and the
 * settlement.
 */
export const chargeSources = (w: World, { lateBillId, contractId }: ContractBill) => [
  w.today,
  w.get('RentAgreementBill', lateBillId),
  livePayments(w, lateBillId),
  settlementOf(w, 'lease', contractId),
]

/** The amount of a late charge, for the overdue days of its bill. */
export function lateCharge(w: World, lease: Contract, charge: ContractBill) {
  const late = w.get('RentAgreementBill', charge.lateBillId)
  if (!late || !decimal(lease.delayAmount).gt(0)) return { amount: 0 }
  const { from, until } = lateDays(w, lease, late)
  const [first, last] = [latest([from, charge.billDate]), earliest([until || '0', charge.lateTo])]
  const days = first <= last ? getDiffDays(first, last)! + 1 : 0
  const { memo = late.billMemo } = owedOnPlan('lease', lease, late)
  return {
    amount: round(decimal(lease.delayAmount).times(days).toFixed()),
    memo: `${late.billName} ${memo} 逾期${days}天`,
  }
}

/**
 * Creates the late charges of a bill, one for each overdue month, so that closed months don't change (`lateTo`). After
 * a charge was waived, no further ones follow.
 */
export function addLateCharges(w: World, lease: Contract, bill: ContractBill) {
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

/** Updates the late charges of all open overdue bills. Runs daily. */
export function chargeOverdue(w: World) {
  const leases = w
    .by('RentAgreement', 'status', contractStates.locked)
    .filter(({ delayAmount }) => decimal(delayAmount).gt(0))
  for (const lease of leases)
    for (const bill of billsOf(w, 'lease', lease.id))
      // paid bills got their charges with the payment
      if (bill.payDateCreate < w.today && amounts(w, billOf(w, bill.id)).open > 0) addLateCharges(w, lease, bill)
}
