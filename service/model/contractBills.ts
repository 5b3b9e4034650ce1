import { billNames, billTypes, type Side } from '../../src/records/billPlan'
import { amountsUntilEnd, type OwedAmount } from '../../src/records/ending'
import { depositSubjects } from '../../src/records/contract'
import { decimal, minus, round, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import type { Contract, ContractBill } from './stored'

/** The names by which leases and owner contracts differ; the code for both is the same. */
export const sides = {
  lease: {
    kind: 'RentAgreement',
    bill: 'RentAgreementBill',
    /** the page of a bill that is no settlement */
    page: '/pagesC/rentHouse/returnReceiveBill/detailBillInfo',
    codes: { bill: 1, flow: 1 },
    person: 'fkTenant',
    personType: 6,
    direction: 1,
    /** the subject of returned deposits on a settlement */
    refund: depositSubjects.paid,
  },
  owner: {
    kind: 'RentContract',
    bill: 'RentContractBill',
    page: '/pagesB/rentContarct/billDetail',
    codes: { bill: 3, flow: 1 },
    person: 'fkOwner',
    personType: 5,
    direction: 2,
    refund: depositSubjects.received,
  },
} as const

/** the fields with the contract that this one renews or replaces */
export const formerContractFields = ['reletAgreementId', 'replaceAgreementId', 'reletContractId'] as const

/** A settlement has several. */
const billSubjects: Record<Side, Partial<Record<keyof typeof billNames, string>>> = {
  lease: { 1: '押金收入', 2: '租金收入', 3: '物业费收入', 5: '其他收入', 6: '其他收入', 7: '逾期违约金' },
  owner: { 1: '押金支出', 2: '业主租金', 3: '物业费支出' },
}
export const subjectOfBill = (w: World, side: Side, { type }: Doc): string | undefined =>
  w.root.by('RentFeeItem', 'key', billSubjects[side][type as keyof typeof billNames])[0]?.id

/** The last day of a contract, which may end before its term. */
export const lastDay = ({ endDate, abortDate }: Record<string, any>): string =>
  abortDate && abortDate < endDate ? abortDate : endDate

/** The lease or owner contract of a bill. */
export const contractOfBill = (w: World, { masterId }: Record<'masterId', string>) => w.find(masterId)!.doc

export const billsOf = (w: World, side: Side, contractId: string) => w.by(sides[side].bill, 'contractId', contractId)

/**
 * Ends the claim for payments that were withdrawn after a contract's end (`reopened`). Called when the contract is
 * settled without them, or goes on.
 */
export function clearReopenedAmounts(w: World, side: Side, contractId: string) {
  for (const { id, reopened } of billsOf(w, side, contractId))
    if (reopened) w.put(sides[side].bill, id, { reopened: 0 })
}

const findSettlement = (bills: readonly ContractBill[]) => bills.find(({ type }) => type === billTypes.settlement)
/** A contract has at most one settlement. */
export const settlementOf = (w: World, side: Side, contractId: string | undefined) =>
  w.fold(sides[side].bill, 'contractId', contractId, findSettlement)

const plans = new WeakMap<Doc, ReturnType<typeof amountsUntilEnd>>()

/** The part of a planned bill for the time until the contract's end. The rest is never due. */
export const owedOnPlan = (side: Side, contract: Contract, bill: ContractBill): OwedAmount =>
  bill.waived ? { amount: 0 } : subtractWaiver(bill, owedBeforeWaiver(side, contract, bill))

export function owedBeforeWaiver(side: Side, contract: Contract, bill: ContractBill): OwedAmount {
  if (!contract.abortDate) return { amount: round(bill.totalAmountReal) }
  const plan = plans.get(contract) ?? amountsUntilEnd(side, contract as never)
  plans.set(contract, plan)
  return plan(bill as never, bill.totalAmountReal)
}

/** If the bill covers fewer days than when it was waived, the waiver shrinks in proportion. */
export function subtractWaiver<Claimed extends OwedAmount>(bill: ContractBill, claim: Claimed): Claimed {
  const { restWaived, waivedOf = [] } = bill
  if (!restWaived) return claim
  const forLater = waivedOf
    .filter(({ claimed }) => claimed > claim.amount)
    .map(({ amount, claimed }) => round(decimal(amount).times(minus(claimed, claim.amount)).div(claimed).toFixed()))
  return { ...claim, amount: Math.max(0, minus(sum([claim.amount, ...forLater]), restWaived)) }
}
