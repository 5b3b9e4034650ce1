import { minus, round, showAmount, sum, type Amount } from '../../src/utils/money'
import { billTypes, type Side } from '../../src/records/billPlan'
import { given, changeable } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { document, processes, states, submit } from './approvals'
import { amounts, billOf } from './bills'
import { claimOf, owedOf } from './claims'
import { billsOf, claimNoMore, lastDay, links, settlementOf, sides, subjectOfBill } from './contractBills'
import { bySubject, correctable, depositOf, keptFor, paidBy, settled, settlementLines, type Open } from './refunds'
import type { Contract, ContractBill } from './stored'
import { subjectOf } from './subjects'

for (const { bill } of Object.values(sides)) document(bill, { process: () => processes.settlement })

/** A subject with the amount that is settled under it, as forms send them. */
interface Line {
  id: string
  name: string
  amount?: Amount
  memo?: string
  /** what was open under it, or paid too much, when somebody typed the amount */
  due?: number
}
interface Form {
  abortDate?: string
  inFeeItemList?: Line[]
  outFeeItemList?: Line[]
  memo?: string
  /** what the lines leave open is asked for no longer, and how much that was when somebody said so */
  letOff?: boolean
  letOffAmount?: Amount
  [field: string]: any
}

/** 1 the team receives, 2 it pays */
const lines = (list: Line[] = [], fkFeeItemType: 1 | 2) =>
  list.map(({ id, name, amount, memo }) => ({
    fkFeeItemId: id,
    fkFeeItemName: name,
    fkFeeItemType,
    memo,
    realAmount: round(amount),
  }))

/** What others have registered since the form was opened would be paid twice, or never. */
function checkDues(w: World, side: Side, contract: Contract, { inFeeItemList = [], outFeeItemList = [] }: Form) {
  const { arrears, ahead } = proposal(w, side, contract)
  const [income, expense] = side === 'lease' ? [arrears, ahead] : [ahead, arrears]
  const changed = (lines: Line[], now: readonly Line[]) =>
    lines.find(({ id, due }) => due && due !== (now.find((one) => one.id === id)?.due ?? 0))
  const line = changed(inFeeItemList, income) ?? changed(outFeeItemList, expense)
  if (line) refuse(`${line.name}的账单已有变动，请核对后重试`)
}

/** What a form says of a settlement: its lines, of which that of the deposit gives back what is held, and what they come to. */
function settlementFields(
  w: World,
  side: Side,
  contract: Contract,
  { abortDate, inFeeItemList, outFeeItemList, memo, letOff, ...form }: Form,
) {
  const said = [...lines(inFeeItemList, 1), ...lines(outFeeItemList, 2)]
  if (!abortDate) refuse('请选择结算日期')
  if (said.some((line) => line.realAmount < 0)) refuse('费用金额不能小于0')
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
    ...settled(w, side, said, depositOf(w, side, contract.id)),
  }
}

/** The last bill of a contract that ends. Once it is approved it is paid, or pays bills of the contract that follows. */
export function settle(w: World, side: Side, contractId: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const contract = w.need(kind, contractId)
  if (!contract.abortDate) refuse('合约未终止，不能结算')
  const before = settlementOf(w, side, contract.id)
  if (before)
    return correctable(before) ? resettle(w, side, before.id, form) : refuse('合约已结算，如需更正请先撤回结算账单')
  const fields = {
    contractId: contract.id,
    type: billTypes.settlement,
    billName: '结算账单',
    periodNum: 0,
    status: states.draft,
  }
  const settlement = w.add(bill, {
    ...settlementFields(w, side, contract, form),
    ...fields,
    createName: w.member?.name,
  })
  return handIn(w, side, settlement, form)
}

/** A settlement that was rejected is handed in again. What others have used of it stays used. */
export function resettle(w: World, side: Side, id: unknown, form: Form): Doc {
  const { kind, bill } = sides[side]
  const before = w.need(bill, id)
  if (before.type !== billTypes.settlement) refuse('该账单不是结算账单')
  if (!correctable(before)) refuse('结算账单已提交，如需更正请先撤回')
  const said = settlementFields(w, side, w.need(kind, before.contractId), form)
  const settlement = w.put(bill, id, changeable(w, before, said))
  const { raised, open } = amounts(w, billOf(w, id))
  if (raised && (open < 0 || settlement.direction !== before.direction))
    refuse(`结算款已发起收付或抵扣${showAmount(raised)}元，结算金额不能更低`)
  return handIn(w, side, settlement, form)
}

/** Property fees of owners' rooms mostly go to a property company. With the owner only a line of their own settles them. */
const isOthers = (side: Side, { type }: Doc) => side === 'owner' && type === billTypes.property

/** What its lines pay of the contract's bills is no longer open, nor is the rest where that is let off. */
function handIn(
  w: World,
  side: Side,
  { id, contractId, feeItemList = [], letOff }: ContractBill,
  { letOffAmount }: Form,
): Doc {
  const { bill } = sides[side]
  claimNoMore(w, side, contractId)
  const open = billsOf(w, side, contractId)
    .filter(({ type }) => type !== billTypes.settlement && type !== billTypes.deposit)
    .map((doc) => ({ doc, amount: amounts(w, billOf(w, doc.id)).open }))
    .filter(({ amount }) => amount > 0)
  const paid = paidBy(w, side, feeItemList, open)
  const ended = open.map(
    ({ doc, amount }) => [doc.id, letOff && !isOthers(side, doc) ? amount : paid.get(doc.id)!] as const,
  )
  const off = minus(sum(ended.map(([, amount]) => amount)), sum(paid.values()))
  if (given(letOffAmount) && off > round(letOffAmount)) refuse('账单已有变动，请核对后重试')
  const covers = Object.fromEntries(ended.filter(([, amount]) => amount > 0))
  w.put(bill, id, { covers, coveredOn: w.today })
  return submit(w, bill, id)
}

/** What a settlement leaves of the contract's other bills: what it pays, lets off, and what is still owed. */
export function effects(w: World, side: Side, settlement: Doc) {
  const contract = w.need(sides[side].kind, settlement.contractId)
  const others = billsOf(w, side, contract.id).filter(({ type, waived }) => type !== billTypes.settlement && !waived)
  const bills = others.map((doc) => billOf(w, doc.id))
  return {
    feeItemList: settlementLines(w, side, settlement),
    paidDebts: sum(bills.map(({ settled }) => settled?.amount)),
    // whatever of the deposit was never paid is no longer asked for either
    letOffDebts: sum(
      others.map((doc, index) => Math.max(0, minus(claimOf(w, side, contract, doc).amount, bills[index]!.real))),
    ),
    leftDebts: sum(bills.map((bill) => amounts(w, bill).open)),
    besides: besides(w, side, contract),
  }
}

/** What is open on a contract that ends, what was paid for later, and `others`, of which nothing is to be settled. */
function restsOf(w: World, side: Side, contract: Contract) {
  const rests = billsOf(w, side, contract.id)
    .filter(({ type }) => type !== billTypes.settlement && type !== billTypes.deposit)
    .map((doc) => ({
      doc,
      amount: doc.waived ? 0 : minus(owedOf(w, side, contract, doc).amount, registeredOn(w, doc)),
    }))
  const isOpen = ({ doc, amount }: Open) => amount > 0 && !isOthers(side, doc)
  // a charge that was paid stands
  const ahead = rests.filter(({ doc, amount }) => amount < 0 && doc.type !== billTypes.late)
  return {
    open: rests.filter(isOpen),
    ahead: ahead.map(({ doc, amount }) => ({ doc, amount: -amount })),
    others: rests.filter((one) => !isOpen(one)).map(({ doc, amount }) => ({ doc, amount: Math.max(0, amount) })),
  }
}
const registeredOn = (w: World, doc: Doc) => amounts(w, { doc, real: 0 }).raised

/**
 * What a settlement usually says of a contract that ends: the deposit goes back, and so does what was paid for later.
 * Arrears are kept from both as far as they reach, or from what somebody keeps. `due` is all that is open under a subject,
 * or was paid too much.
 */
export function proposal(w: World, side: Side, contract: Contract, keeps?: number) {
  const { open, ahead, others } = restsOf(w, side, contract)
  const held = depositOf(w, side, contract.id)
  const kept = keptFor(open, keeps ?? sum([held, ...ahead.map(({ amount }) => amount)]))
  const nameOf = (subject: unknown): string => subjectOf(w, subject)!.name
  const deposits = billsOf(w, side, contract.id).filter(({ type }) => type === billTypes.deposit)
  const claimed = sum(deposits.map((doc) => claimOf(w, side, contract, doc).amount))
  return {
    held,
    /** of the deposit, which nobody has to pay any more */
    missing: Math.max(0, minus(claimed, held)),
    arrears: bySubject(w, side, open).map(({ subject, amount: due, bills }) => ({
      id: subject!,
      name: nameOf(subject),
      due,
      amount: sum(bills.map(({ doc }) => kept.get(doc.id))),
    })),
    ahead: bySubject(w, side, ahead).map(({ subject, amount }) => ({
      id: subject!,
      name: `${nameOf(subject)}（退还）`,
      due: amount,
      amount,
    })),
    /** a line for one of these is for something new, beyond what is due there */
    others: bySubject(w, side, others)
      .filter(({ subject }) => !open.some(({ doc }) => subjectOfBill(w, side, doc) === subject))
      .map(({ subject, amount: due }) => ({ id: subject!, name: nameOf(subject), due })),
  }
}

/** Money that was taken back and can only be entered anew before the contract is settled without it. */
export function lapses(w: World, side: Side, contract: Contract): string {
  const waiting = billsOf(w, side, contract.id)
    .filter(({ type, reopened }) => reopened && type !== billTypes.deposit)
    .map((doc) => {
      const { open, raised } = amounts(w, billOf(w, doc.id))
      return minus(open, Math.max(0, minus(owedOf(w, side, contract, doc).amount, raised)))
    })
  const amount = sum(waiting.filter((amount) => amount > 0))
  const [money, moved, back] = side === 'lease' ? ['收款', '收到', '退还'] : ['付款', '付出', '收回']
  return amount
    ? `已被撤回或删除的${money}中，有${showAmount(amount)}元是预${money}。如确已${moved}，请先重新登记再提交结算，否则不会${back}。`
    : ''
}

/** What of an earlier contract is still to be given back: by its settlement, or once it has one. */
function stillHeld(w: World, side: Side, contractId: string) {
  const settlement = settlementOf(w, side, contractId)
  if (!settlement || correctable(settlement)) return depositOf(w, side, contractId)
  return settlement.direction === sides[side].direction ? 0 : amounts(w, billOf(w, settlement.id)).open
}

/** What is due on other contracts by now, but for their settlements. */
const dueOn = (w: World, side: Side, others: readonly Doc[]) =>
  others
    .flatMap(({ id }) => billsOf(w, side, id))
    .map(({ id }) => billOf(w, id))
    .filter(({ counts, due, doc }) => counts && due <= w.today && doc.type !== billTypes.settlement)

/**
 * Whoever renews or changes rooms has two contracts, each with bills and a settlement of its own. What one of them owes the
 * other can pay, if whoever settles knows of it.
 */
export function besides(w: World, side: Side, contract: Contract): string {
  const { kind, person } = sides[side]
  const others = (some: (Doc | undefined)[]) =>
    some.filter((one): one is Doc => one?.[`${person}Id`] === contract[`${person}Id`])
  // one that still runs holds its deposit for itself
  const before = others(links.map((link) => w.get(kind, contract[link]))).filter((one) => lastDay(one) <= w.today)
  const next = others(links.flatMap((link) => w.by(kind, link, contract.id)))
  const open = (bills: ReturnType<typeof dueOn>) => sum(bills.map((bill) => amounts(w, bill).open))
  const held = sum(before.map(({ id }) => stillHeld(w, side, id)))
  const behind = open(dueOn(w, side, before).filter(({ doc }) => doc.type !== billTypes.deposit))
  const owed = side === 'lease' ? open(dueOn(w, side, next)) : 0
  return [
    behind && `上一份合约还有${showAmount(behind)}元${side === 'lease' ? '未收' : '未付'}。`,
    held && `上一份合约还有${showAmount(held)}元${side === 'lease' ? '未退还租客，可用来抵扣欠款' : '业主未退还'}。`,
    owed && `下一份合约有${showAmount(owed)}元未收，本次结算有退款的，可用来抵扣。`,
  ]
    .filter(Boolean)
    .join('')
}
