import { billTypes, type Side } from '../../src/records/billPlan'
import { contractStates } from '../../src/records/contract'
import { addDays } from '../../src/records/term'
import { minus, round, showAmount, sum, type Amount } from '../../src/utils/money'
import { changeableFields, isGiven, show } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { processes, submit } from './approvals'
import { amounts, billOf, reopenedAmount, type Bill } from './bills'
import {
  billsOf,
  clearReopenedAmounts,
  formerContractFields,
  lastDay,
  settlementOf,
  sides,
  subjectOfBill,
} from './contractBills'
import { approvalStates, canBeCorrected, declareDocuments } from './documents'
import { meaningOf } from './meaning'
import { owedUntilEnd, owedWithReopened } from './owedAmounts'
import {
  depositOf,
  openBySubject,
  registeredAmount,
  settlementLines,
  spreadAmount,
  spreadLines,
  withDepositLine,
  type OpenBill,
} from './refunds'
import { isDrafted } from './sheets'
import type { Contract, ContractBill } from './stored'
import { subjectOf } from './subjects'
import { nextSettlementKey, reassignDecisions } from './takenBack'

for (const { bill } of Object.values(sides)) declareDocuments(bill, { process: () => processes.settlement })

/** A line of the form: a subject with its amount. */
interface SettlementFormLine {
  id: string
  name: string
  amount?: Amount
  memo?: string
  /** the open or overpaid amount under it when the user typed the amount */
  due?: number
}
interface Form {
  abortDate?: string
  inFeeItemList?: SettlementFormLine[]
  outFeeItemList?: SettlementFormLine[]
  memo?: string
  /** whether the amount that the lines leave open is waived, and that amount as the user saw it */
  letOff?: boolean
  letOffAmount?: Amount
  [field: string]: any
}

/** 1 the team receives, 2 it pays */
const feeLines = (list: SettlementFormLine[] = [], fkFeeItemType: 1 | 2) =>
  list.map(({ id, name, amount, memo }) => ({
    fkFeeItemId: id,
    fkFeeItemName: name,
    fkFeeItemType,
    memo,
    realAmount: round(amount),
  }))

/**
 * Refuses if bills have changed since the form was opened: payments that others have registered would be paid twice, or
 * never.
 */
function checkDues(w: World, side: Side, contract: Contract, { inFeeItemList = [], outFeeItemList = [] }: Form) {
  const { arrears, ahead } = proposedSettlement(w, side, contract)
  const [income, expense] = side === 'lease' ? [arrears, ahead] : [ahead, arrears]
  const changed = (lines: SettlementFormLine[], now: readonly SettlementFormLine[]) =>
    lines.find(({ id, due }) => due && due !== (now.find((one) => one.id === id)?.due ?? 0))
  const line = changed(inFeeItemList, income) ?? changed(outFeeItemList, expense)
  if (line) refuse(`${line.name}的账单已有变动，请核对后重试`)
}

/**
 * Checks the form of a settlement and returns its stored fields, with the held deposit as returned amount, the total
 * and the direction.
 */
function settlementFields(
  w: World,
  side: Side,
  contract: Contract,
  { abortDate, inFeeItemList, outFeeItemList, memo, letOff, ...form }: Form,
) {
  const lines = [...feeLines(inFeeItemList, 1), ...feeLines(outFeeItemList, 2)]
  if (!abortDate) refuse('请选择结算日期')
  if (lines.some((line) => line.realAmount < 0)) refuse('费用金额不能小于0')
  checkDues(w, side, contract, { inFeeItemList, outFeeItemList })
  const { picPaths, videoPaths, objPersonAccountMemo, objPersonAccountName, objPersonAccountNo } = form
  return {
    billDate: abortDate,
    payDateCreate: abortDate,
    billMemo: memo,
    letOff: Boolean(letOff),
    picPaths,
    videoPaths,
    objPersonAccountMemo,
    objPersonAccountName,
    objPersonAccountNo,
    ...withDepositLine(w, side, lines, depositOf(w, side, contract.id)),
  }
}

/**
 * Creates the settlement of an ended contract, its last bill. After its approval it is paid, or pays bills of the next
 * contract.
 */
export function settle(w: World, side: Side, contractId: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const contract = w.need(kind, contractId)
  if (!contract.abortDate) refuse('合约未终止，不能结算')
  const before = settlementOf(w, side, contract.id)
  if (before)
    return canBeCorrected(before)
      ? resubmitSettlement(w, side, before.id, form)
      : refuse('合约已结算，如需更正请先撤回结算账单')
  const fields = {
    contractId: contract.id,
    type: billTypes.settlement,
    billName: '结算账单',
    periodNum: 0,
    status: approvalStates.draft,
  }
  const settlement = w.add(bill, {
    ...settlementFields(w, side, contract, form),
    ...fields,
    createName: w.member?.name,
  })
  reassignDecisions(w, nextSettlementKey(contract.id), settlement.id)
  return submitSettlement(w, side, settlement, form)
}

/** Submits a rejected settlement again. Amounts that were already used of it stay used. */
export function resubmitSettlement(w: World, side: Side, id: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const before = w.need(bill, id)
  if (before.type !== billTypes.settlement) refuse('该账单不是结算账单')
  if (!canBeCorrected(before)) refuse('结算账单已提交，如需更正请先撤回')
  const fields = settlementFields(w, side, w.need(kind, before.contractId), form)
  const settlement = w.put(bill, id, changeableFields(w, before, fields))
  const { raised, open } = amounts(w, billOf(w, id))
  if (raised && (open < 0 || settlement.direction !== before.direction))
    refuse(`结算款已发起收付或抵扣${showAmount(raised)}元，结算金额不能更低`)
  return submitSettlement(w, side, settlement, form)
}

/**
 * Whether a bill is settled with others than the counterpart: property fees of owners' rooms mostly go to a property
 * company. Only a line of their own settles them with the owner.
 */
const goesToOthers = (side: Side, { type }: Doc) => side === 'owner' && type === billTypes.property

/** Submits a settlement, and stores which parts of the contract's bills it pays or waives. */
function submitSettlement(
  w: World,
  side: Side,
  { id, contractId, feeItemList = [], letOff }: ContractBill,
  { letOffAmount }: Form,
): Doc {
  const { bill } = sides[side]
  clearReopenedAmounts(w, side, contractId)
  const open = billsOf(w, side, contractId)
    .filter(({ type }) => type !== billTypes.settlement && type !== billTypes.deposit)
    .map((doc) => ({ doc, amount: amounts(w, billOf(w, doc.id)).open }))
    .filter(({ amount }) => amount > 0)
  const paid = spreadLines(w, side, feeItemList, open)
  const ended = open.map(
    ({ doc, amount }) => [doc.id, letOff && !goesToOthers(side, doc) ? amount : paid.get(doc.id)!] as const,
  )
  const off = minus(sum(ended.map(([, amount]) => amount)), sum(paid.values()))
  if (isGiven(letOffAmount) && off > round(letOffAmount)) refuse('账单已有变动，请核对后重试')
  const covers = Object.fromEntries(ended.filter(([, amount]) => amount > 0))
  w.put(bill, id, { covers, coveredOn: w.today, theirsOnly: true })
  return submit(w, bill, id)
}

/** The amounts of the contract's other bills that a settlement pays, waives and leaves open. */
export function settlementEffects(w: World, side: Side, settlement: Doc) {
  const contract = w.need(sides[side].kind, settlement.contractId)
  const others = billsOf(w, side, contract.id).filter(({ type, waived }) => type !== billTypes.settlement && !waived)
  const bills = others.map((doc) => billOf(w, doc.id))
  /**
   * The part of a bill that the settlement leaves open. A refused one will cover the same bills once it is submitted
   * again, and end the unpaid part of the deposit.
   */
  const leftOf = (bill: Bill) => {
    const { open } = amounts(w, bill)
    if (!canBeCorrected(settlement)) return open
    return bill.doc.type === billTypes.deposit ? 0 : Math.max(0, minus(open, settlement.covers?.[bill.doc.id]))
  }
  return {
    feeItemList: settlementLines(w, side, settlement),
    paidDebts: sum(bills.map(({ settled }) => settled?.amount)),
    // includes the unpaid part of the deposit, which is no longer due
    letOffDebts: sum(
      others.map((doc, index) =>
        Math.max(0, minus(owedWithReopened(w, side, contract, doc).amount, bills[index]!.real)),
      ),
    ),
    leftDebts: sum(bills.map(leftOf)),
    besides: linkedContractsWarning(w, side, contract),
  }
}

/** The open amounts of an ending contract, the amounts paid in advance, and `others`, without anything to settle. */
function openAndPaidAhead(w: World, side: Side, contract: Contract) {
  const rests = billsOf(w, side, contract.id)
    .filter(({ type }) => type !== billTypes.settlement && type !== billTypes.deposit)
    .map((doc) => ({
      doc,
      amount: doc.waived ? 0 : openOrOverpaid(w, doc, owedUntilEnd(w, side, contract, doc).amount),
    }))
  const isOpen = ({ doc, amount }: OpenBill) => amount > 0 && !goesToOthers(side, doc)
  // paid late charges aren't returned: the tenant was late, even if an earlier end makes the charge smaller
  const ahead = rests.filter(({ doc, amount }) => amount < 0 && doc.type !== billTypes.late)
  return {
    open: rests.filter(isOpen),
    ahead: ahead.map(({ doc, amount }) => ({ doc, amount: -amount })),
    others: rests.filter((one) => !isOpen(one)).map(({ doc, amount }) => ({ doc, amount: Math.max(0, amount) })),
  }
}
/** The open amount of a bill; negative if more was paid. An owed amount on a draft is neither: its sheet will pay it. */
function openOrOverpaid(w: World, doc: Doc, owed: number) {
  const open = minus(owed, amounts(w, { doc, real: 0 }).raised)
  return open > 0 ? open : Math.min(0, minus(owed, registeredAmount(w, doc)))
}

/**
 * The proposed lines of a settlement: the deposit and advance payments are returned, minus arrears as far as both
 * suffice, or up to `keeps`. `due` is the whole open or overpaid amount under a subject.
 */
export function proposedSettlement(w: World, side: Side, contract: Contract, keeps?: number) {
  const { open, ahead, others } = openAndPaidAhead(w, side, contract)
  const held = depositOf(w, side, contract.id)
  const kept = spreadAmount(open, keeps ?? sum([held, ...ahead.map(({ amount }) => amount)]))
  const nameOf = (subject: unknown): string => subjectOf(w, subject)!.name
  const deposits = billsOf(w, side, contract.id).filter(({ type }) => type === billTypes.deposit)
  const claimed = sum(deposits.map((doc) => owedWithReopened(w, side, contract, doc).amount))
  return {
    held,
    /** the unpaid part of the deposit, which is no longer due */
    missing: Math.max(0, minus(claimed, held)),
    arrears: openBySubject(w, side, open).map(({ subject, amount: due, bills }) => ({
      id: subject!,
      name: nameOf(subject),
      due,
      amount: sum(bills.map(({ doc }) => kept.get(doc.id))),
    })),
    ahead: openBySubject(w, side, ahead).map(({ subject, amount }) => ({
      id: subject!,
      name: `${nameOf(subject)}（退还）`,
      due: amount,
      amount,
    })),
    /** subjects without arrears: an amount beyond `due` is a new charge */
    others: openBySubject(w, side, others)
      .filter(({ subject }) => !open.some(({ doc }) => subjectOfBill(w, side, doc) === subject))
      .map(({ subject, amount: due }) => ({ id: subject!, name: nameOf(subject), due })),
  }
}

/** A warning about withdrawn payments, which can be entered again only before the contract is settled. */
export function withdrawnPaymentsWarning(w: World, side: Side, contract: Contract): string {
  const waiting = billsOf(w, side, contract.id)
    .filter(({ type }) => type !== billTypes.deposit)
    .map(({ id }) => reopenedAmount(w, sides[side].bill, id))
  const amount = sum(waiting)
  const [money, moved, back] = side === 'lease' ? ['收款', '收到', '退还'] : ['付款', '付出', '收回']
  return amount
    ? `已被撤回或删除的${money}中，有${showAmount(amount)}元是预${money}。如确已${moved}，请先重新登记再提交结算，否则不会${back}。`
    : ''
}

/** The open other income from a tenant, for the rooms of a lease or for none, and the deposits that came in that way. */
function openOtherIncome(w: World, { fkTenantId, housingFormList }: Contract) {
  const rooms = housingFormList.map(({ fkHousingId }) => fkHousingId)
  const found = w
    .by('RentOtherBill', 'objPersonId', fkTenantId)
    .map(({ id }) => billOf(w, id))
    .filter((bill) => bill.counts && bill.rooms.every((room) => rooms.includes(room)))
  const isDeposit = ({ feeItemId }: Bill) => meaningOf(w, feeItemId) === 'deposit'
  const income = found.filter(({ direction }) => direction === 1)
  const refunds = found.filter((bill) => bill.direction === 2 && isDeposit(bill))
  const paid = sum(income.filter(isDeposit).map((bill) => amounts(w, bill).paid))
  return {
    open: sum(income.filter((bill) => !isDeposit(bill)).map((bill) => minus(bill.real, amounts(w, bill).paid))),
    deposit: Math.max(0, minus(paid, sum(refunds.map(({ real }) => real)))),
  }
}

/** The rent owed to an owner until the contract's end that stands on drafts of sheets. */
const draftedRent = (w: World, contract: Contract) =>
  sum(
    billsOf(w, 'owner', contract.id)
      .filter(({ type }) => type === billTypes.rent)
      .map((doc) => {
        const lines = w.by('Payment', 'billId', doc.id).filter((payment) => isDrafted(w, payment))
        const drafted = sum(lines.map(({ planAmount }) => planAmount))
        const others = minus(amounts(w, { doc, real: 0 }).raised, drafted)
        return Math.min(drafted, Math.max(0, minus(owedUntilEnd(w, 'owner', contract, doc).amount, others)))
      }),
  )

/**
 * A note on money between both sides that the settlement leaves out, with what to do if it should be settled, too. Only
 * for the form, since it would stand on finished settlements for years.
 */
export function leftOutWarning(w: World, side: Side, contract: Contract): string {
  if (side === 'owner') {
    const drafted = draftedRent(w, contract)
    return drafted ? `业主另有${showAmount(drafted)}元在汇总草稿中，不在本次结算内，要一起结算的请先删除草稿。` : ''
  }
  const { open, deposit } = openOtherIncome(w, contract)
  return [
    open && `租客另有${showAmount(open)}元其他收入未收，不在本次结算内，要从押金中扣除的请先撤回或驳回。`,
    deposit && `租客另交的押金${showAmount(deposit)}元不在本次结算内，要退还的请用付款申请。`,
  ]
    .filter(Boolean)
    .join('')
}

/**
 * The amount that is still to be returned from an earlier contract: its deposit, or the open credit of its settlement.
 */
function heldAmount(w: World, side: Side, contractId: string) {
  const settlement = settlementOf(w, side, contractId)
  if (!settlement || canBeCorrected(settlement)) return depositOf(w, side, contractId)
  return settlement.direction === sides[side].direction ? 0 : amounts(w, billOf(w, settlement.id)).open
}

/** The bills of other contracts that are due by now, without settlements. */
const billsDueByToday = (w: World, side: Side, others: readonly Doc[]) =>
  others
    .flatMap(({ id }) => billsOf(w, side, id))
    .map(({ id }) => billOf(w, id))
    .filter(({ counts, due, doc }) => counts && due <= w.today && doc.type !== billTypes.settlement)

/** The contracts that this one follows, back to the first, as long as they have the same person. */
function formerContracts(w: World, side: Side, contract: Contract): Contract[] {
  const { kind, person } = sides[side]
  const before = formerContractFields
    .map((link) => w.get(kind, contract[link]))
    // former contracts have smaller ids, so a wrong link can't lead in a circle
    .filter((one) => one !== undefined && one.id < contract.id && one[`${person}Id`] === contract[`${person}Id`])
  return before.flatMap((one) => [one!, ...formerContracts(w, side, one!)])
}

/**
 * A note on the contracts before or after this one, if it is a renewal or a move: debts of one can be settled with money
 * from the other, if the user knows of it. After an early end, a renewal that was signed before keeps the rooms and the
 * tenant's keys until somebody ends it, too.
 */
export function linkedContractsWarning(w: World, side: Side, contract: Contract): string {
  const { kind, person } = sides[side]
  // a contract that is still in force keeps its deposit
  const before = formerContracts(w, side, contract).filter((one) => lastDay(one) <= w.today)
  const formerName = before.length > 1 ? '以前的合约' : '上一份合约'
  const following = formerContractFields.flatMap((link) => w.by(kind, link, contract.id))
  const isTheirs = (one: Contract) => one[`${person}Id`] === contract[`${person}Id`]
  const open = (bills: ReturnType<typeof billsDueByToday>) => sum(bills.map((bill) => amounts(w, bill).open))
  const held = sum(before.map(({ id }) => heldAmount(w, side, id)))
  const behind = open(billsDueByToday(w, side, before).filter(({ doc }) => doc.type !== billTypes.deposit))
  const owed = side === 'lease' ? open(billsDueByToday(w, side, following.filter(isTheirs))) : 0
  const dayAfter = addDays(lastDay(contract), 1)
  // a "renewal" under another name is a contract with the next person, unless it begins right after the whole term
  const renews = (one: Contract) => isTheirs(one) || one.begDate === addDays(contract.endDate, 1)
  const later = following
    .filter(renews)
    .find(
      (one) => one.status !== contractStates.ended && one.replaceAgreementId !== contract.id && one.begDate > dayAfter,
    )
  const name = later && !isTheirs(later) ? `${show(kind, later, w)[`${person}Name`]}，` : ''
  return [
    behind && `${formerName}还有${showAmount(behind)}元${side === 'lease' ? '未收' : '未付'}。`,
    held && `${formerName}还有${showAmount(held)}元${side === 'lease' ? '未退还租客，可用来抵扣欠款' : '业主未退还'}。`,
    owed && `下一份合约有${showAmount(owed)}元未收，本次结算有退款的，可用来抵扣。`,
    later && `续租合约（${name}${later.begDate} ~ ${later.endDate}）仍占用房源，不再续租的请删除或终止。`,
  ]
    .filter(Boolean)
    .join('')
}
