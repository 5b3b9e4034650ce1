import { minus, round, sum, type Amount } from '../../src/utils/money'
import { given } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import {
  agreementOf,
  approvedFor,
  askedAnew,
  billsBehind,
  checkOwn,
  isOwn,
  levelsOf,
  mayDecide,
  moneyProcess,
  nameOf,
  namesOf,
  note,
  refuseHandled,
  states,
  withdrawn,
  type Level,
} from './approvals'
import { amounts, barred, billOf, freed, isBill, paymentsUnder, raisedOn, type Bill } from './bills'
import { payeeAccount } from './payee'
import type { Payment } from './stored'

/**
 * One amount on one bill, stored once; registers, queues, flows, balances and reports are all views of it.
 * held: its sheet is not put forward yet; audit: waits for approval; book: for being paid or received;
 * review: the money has moved and is checked; done; returned: rejected, and open again on its bill.
 */
export type Stage = 'held' | 'audit' | 'book' | 'review' | 'done' | 'returned'

export interface Raise {
  /** counts on the bill */
  planAmount: Amount
  /** what the channel keeps; the rest reaches the account */
  commission?: Amount
  deductionAmount?: Amount
  deductionBillId?: string
  payDate?: string
  payMethod?: number | string
  /** vouchers */
  picPaths?: string
  memo?: string
  sheetId?: string
  groupId?: string
}

/** Levels before the one that books are audits, those after it reviews; the process says which there are. */
function stageAt(levels: Level[], level: number): Stage {
  const booking = levels.findIndex((step) => step.flowFlag)
  return level >= levels.length ? 'done' : level < booking ? 'audit' : level === booking ? 'book' : 'review'
}

/** Whoever registers money or lets it off must know what has changed meanwhile, or the same money counts twice. */
export function checkOpen(w: World, seen: readonly (readonly [billId: unknown, open: unknown])[]) {
  const changed = seen.flatMap(([id, open]) =>
    given(open) && Number(open) !== amounts(w, billOf(w, id)).open ? [id] : [],
  )
  if (changed.length) refuse(`${seen.length > 1 ? namesOf(w, changed) : '该账单'}刚有变动，请核对后重试`)
}

/** What is stored of money that somebody wants to register. Whoever comes second finds only what the first left open. */
function checked(w: World, billId: unknown, fields: Raise) {
  const bill = billOf(w, billId)
  const plan = round(fields.planAmount)
  const deduction = round(fields.deductionAmount)
  const commission = round(fields.commission)
  const whole = sum([plan, deduction])
  const { open } = amounts(w, bill)
  if (!bill.counts) refuse('该账单尚未生效或已免除，请返回列表查看')
  if (plan < 0 || deduction < 0 || whole <= 0) refuse('请填写正确的金额')
  if (whole > open) refuse(`${nameOf(w, billId)}的金额超过未发起金额（${open}元），请核对`)
  if (deduction > 0 && deduction > creditOf(w, fields.deductionBillId, bill.direction)) refuse('剩余抵扣金额不足')
  if (commission < 0 || commission > plan) refuse('手续费不能超过客户支付金额')
  const reason = barred(w, bill) ?? (deduction > 0 ? barred(w, billOf(w, fields.deductionBillId)) : undefined)
  if (reason) refuse(reason)

  const levels = levelsOf(w, moneyProcess(bill.direction))
  return {
    ...fields,
    billId: bill.doc.id,
    masterId: bill.masterId,
    type: bill.direction,
    planAmount: plan,
    commission,
    payAmount: minus(plan, commission),
    deductionAmount: deduction,
    deductionBillId: deduction ? fields.deductionBillId : '',
    /** nothing was open after it */
    closes: whole === open,
    levels,
    level: 0,
    stage: fields.sheetId ? 'held' : stageAt(levels, 0),
  }
}

function register(w: World, billId: unknown, fields: Raise, createName = w.member?.name) {
  const payment = w.add('Payment', { ...checked(w, billId, fields), createName })
  raisedOn(w, billOf(w, billId))
  return payment
}

/** Registers money on a bill. */
export function raise(w: World, billId: unknown, fields: Raise): Payment {
  const payment = register(w, billId, fields)
  note(w, { docId: payment.billId, paymentId: payment.id, status: 1, amount: payment.planAmount })
  return payment
}

/** A collection that was returned enters again, with what has been corrected. */
export function correct(w: World, id: unknown, fields: Partial<Raise>): Payment {
  const { billId, stage, ...before } = w.need('Payment', id)
  if (stage !== 'returned' || before.sheetId) refuse('单据已被处理，请刷新查看')
  const payment = w.put('Payment', id, checked(w, billId, { ...(before as Doc & Raise), ...fields }))
  raisedOn(w, billOf(w, billId))
  note(w, { docId: billId, paymentId: payment.id, status: 1, amount: payment.planAmount })
  return payment
}

/** What is left of a settlement in the counterpart's favour to pay bills of the other direction with. */
export function creditOf(w: World, settlementId: unknown, direction: Bill['direction']) {
  if (!settlementId) return 0
  const settlement = billOf(w, settlementId)
  return settlement.counts && settlement.direction !== direction ? Math.max(0, amounts(w, settlement).open) : 0
}

interface Step {
  agree: boolean
  memo?: string
  /** when money moves: the day, the account and the vouchers */
  cashDate?: string
  fkAccountId?: string
  picPaths?: string
}

/** Payments at a stage by any id that names them: their own, or their bill's, contract's, sheet's or group's. */
export function waiting(w: World, stage: Stage, id: unknown): Payment[] {
  const own = w.get('Payment', id)
  return (own ? [own] : paymentsUnder(w, id)).filter((payment) => payment.stage === stage)
}

/**
 * Takes payments one step on or back, all of them or none. `fits` says which bills are the caller's: what belongs to
 * another desk is refused like what is no longer there.
 */
export function move(w: World, stage: Stage, ids: unknown[], step: Step, fits = (_: Bill) => true): Payment[] {
  const found = ids.map((id) => waiting(w, stage, id).filter(({ billId }) => fits(billOf(w, billId))))
  if (!ids.length) refuse('请至少选择一项')
  const gone = ids.filter((_, index) => !found[index]!.length)
  if (gone.length) refuseHandled(w, gone)
  const payments = [...new Set(found.flat())]
  /** several wages of a month are one sheet */
  const sheetOf = (payment: Payment) =>
    payments.some((other) => other !== payment && other.masterId === payment.masterId) &&
    approvedFor(w, billOf(w, payment.billId))?.doc.id
  /** sheets and groups are told of once, however many bills stand on them */
  const told = new Set<string>()
  return payments.map((payment) => {
    const whole = (step.agree || stage !== 'review') && (payment.sheetId || payment.groupId || sheetOf(payment))
    // that an approved sheet is put forward is no news
    const about = !whole ? payment.billId : told.has(whole) || (stage === 'held' && step.agree) ? '' : whole
    if (whole) told.add(whole)
    return moveOne(w, payment, step, about)
  })
}

function moveOne(w: World, payment: Payment, step: Step, about: string): Payment {
  const { levels, level, stage, planAmount } = payment
  const desk = stage === 'book' || stage === 'review' ? stage : 'audit'
  if (stage !== 'held' && !mayDecide(w, levels[level], desk)) refuse('您没有处理该单据的权限')
  const status = step.agree ? 3 : 4
  const entry = { docId: payment.billId, paymentId: payment.id, memo: step.memo, amount: planAmount }
  note(w, { ...entry, status, desk }, stage === 'held' ? undefined : levels[level], about)
  const put = (fields: object) => w.put('Payment', payment.id, fields)
  if (step.agree) return put(onward(w, payment, step))
  // money that has moved goes back to where it is booked; all else frees the amount on its bill
  if (stage === 'review') {
    const booking = levels.findIndex(({ flowFlag }: Level) => flowFlag)
    return put({ stage: 'book', level: booking, cashDate: '', fkAccountId: '', payeeAccount: undefined })
  }
  const bill = billOf(w, payment.billId)
  const returned = put({ stage: 'returned' })
  askAgain(w, returned)
  freed(w, [returned])
  if (payment.type === 1 && !payment.sheetId) keepAsking(w, bill)
  return returned
}

/**
 * A bill that stood only for money that is gone asks for it still, so that it can be entered anew, or waived. What a charge
 * asks for follows from its days alone.
 */
function keepAsking(w: World, { doc, kind, real }: Bill) {
  if (!doc.lateBillId && billOf(w, doc.id).real < real) w.put(kind, doc.id, { reopened: real })
}

/** Where many are booked at once, each has moved on the day with which it was registered. */
const paidOn = (w: World, { payDate }: Payment) => (payDate && payDate > w.today ? w.today : payDate)

/** What changes on a payment that somebody agreed to. */
function onward(w: World, payment: Payment, { cashDate, fkAccountId, picPaths, memo }: Step) {
  const { levels, level, stage } = payment
  // lines of a sheet are always audited, even where the process knows no audit
  if (stage === 'held') return { stage: 'audit', level: 0 }
  const reached = stage === 'audit' && stageAt(levels, level) === 'book' ? level : level + 1
  const place = { stage: stageAt(levels, reached), level: reached }
  if (stage !== 'book') return place
  const day = cashDate || paidOn(w, payment)
  if (!day) refuse('请选择日期')
  if (payment.payAmount > 0 && !w.get('RentAccount', fkAccountId)) refuse('请选择账户')
  const moved = { cashDate: day, fkAccountId, picPaths: picPaths || payment.picPaths, memo: memo || payment.memo }
  return { ...place, ...moved, payeeAccount: payeeAccount(w, billOf(w, payment.billId), payment) }
}

/** What was approved before it was paid is a matter of its approval again. From a sheet only the line drops out. */
function askAgain(w: World, { billId, sheetId }: Payment) {
  if (sheetId) {
    const emptied = w.by('Payment', 'sheetId', sheetId).every(({ stage }) => stage === 'returned')
    if (emptied) w.put('RentCollect', sheetId, { status: states.rejected })
    return
  }
  const approved = approvedFor(w, billOf(w, billId))
  if (!approved) return
  const { kind, doc } = approved
  const left = billsBehind(w, doc).some(({ id }) => amounts(w, billOf(w, id)).raised > 0)
  // what else was paid of a settlement stands, and its rest waits where it is paid
  if (left && doc.feeItemList) return
  // a rest that was rejected waits for whoever asked for it
  w.put(kind, doc.id, left && doc.status !== states.rejected ? askedAnew : { status: states.rejected })
}

/** What the channel keeps of a bill's money, as far as earlier payments have not borne it. */
function feeLeft(w: World, id: string, planAmount: number) {
  const borne = w.by('Payment', 'billId', id).filter(({ stage }) => stage !== 'returned')
  const left = minus(billOf(w, id).fee, sum(borne.map(({ commission }) => commission)))
  return Math.min(Math.max(left, 0), planAmount)
}

/** What an approved document leads to: the amount agreed on is to be paid, and the rest waits for approval. */
export function payAgreed(doc: Doc, w: World, amount?: number) {
  const open = ({ id }: Doc) => amounts(w, billOf(w, id)).open
  const bills = billsBehind(w, doc)
  for (const bill of bills) {
    const planAmount = amount ?? open(bill)
    if (open(bill) > 0)
      register(w, bill.id, { planAmount, commission: feeLeft(w, bill.id, planAmount) }, doc.createName)
  }
  if (bills.some((bill) => open(bill) > 0)) w.put(w.find(doc.id)!.kind, doc.id, askedAnew)
}

/** Takes back what has not been booked yet; the amount is open again. */
export function cancel(w: World, id: unknown) {
  const payment = w.need('Payment', id)
  // what an earlier settlement has paid moved no money
  if (payment.cashDate && payment.payAmount) refuse('该记录已入账，不能撤回；如有误请管理员删除流水')
  if (payment.sheetId) refuse('该记录在汇总单中，请撤回汇总单')
  const bill = billOf(w, payment.billId)
  w.remove('Payment', payment.id)
  freed(w, [payment])
  keepAsking(w, bill)
}

/** Deletes money that was booked by mistake. Its amount is open again, and what was approved for it waits anew. */
export function erase(w: World, id: unknown) {
  const payment = w.need('Payment', id, '流水不存在或已删除')
  if (!payment.cashDate) refuse('该流水未入账')
  const bill = billOf(w, payment.billId)
  w.remove('Payment', payment.id)
  askAgain(w, payment)
  freed(w, [payment])
  keepAsking(w, bill)
}

/** What counts on a document: on the bill that it is, on its lines, on each of the wages that it is made of; and as credit. */
function countedOn(w: World, { id }: Doc) {
  const live = (field: keyof Payment) => w.by('Payment', field, id).filter(({ stage }) => stage !== 'returned')
  return { own: [...live('billId'), ...live('sheetId')], wages: live('masterId'), credit: live('deductionBillId') }
}

/** Why a document cannot be a draft again. Wages that somebody has got stand, and only the others go back. */
function withdrawalFault(w: World, doc: Doc) {
  const { own, wages, credit } = countedOn(w, doc)
  const hasMoved = ({ cashDate }: Payment) => Boolean(cashDate)
  if (doc.status !== states.pending && doc.status !== states.agreed) return '该单据已处理，不能撤回'
  if (own.some(hasMoved) || (doc.status === states.agreed && wages.length && wages.every(hasMoved)))
    return '该单据已入账，不能撤回；如有误请管理员删除流水'
  if (own.some(({ sheetId }) => sheetId && sheetId !== doc.id)) return '该单据在汇总单中，请先撤回汇总单'
  if (credit.length) return '该单据已用于抵扣，请先撤回抵扣收款'
}

/**
 * Why a document cannot be taken back by whoever handed it in. What its approval has put forward goes back with it; what
 * others have registered on it they take back themselves.
 */
function recallFault(w: World, kind: string, doc: Doc) {
  const { status, levels } = doc
  if (status === states.draft || status === states.rejected) return '该单据已退回，请返回列表修改'
  if (levels && agreementOf(kind) === payAgreed) return withdrawalFault(w, doc)
  if (isBill(kind) && amounts(w, billOf(w, doc.id)).raised)
    return '该单据已有收付款或抵扣，请先撤回，或请管理员删除流水'
  if (!levels || (status !== states.pending && !isBill(kind))) return '该单据已审核，不能撤回'
}

export const mayRecall = (w: World, kind: string, doc: Doc) => !recallFault(w, kind, doc) && isOwn(w, doc)

export function recall(w: World, id: unknown) {
  const { kind, doc } = w.find(id) ?? refuse('单据不存在或已删除')
  checkOwn(w, doc, '撤回')
  const fault = recallFault(w, kind, doc)
  if (fault) refuse(fault)
  return withdraw(w, kind, doc.id)
}

/** Makes a document a draft again, as long as nothing of its money has moved. The lines of a sheet stay on it. */
export function withdraw(w: World, kind: string, id: unknown) {
  const doc = w.need(kind, id)
  const fault = withdrawalFault(w, doc)
  if (fault) refuse(fault)
  const { own, wages } = countedOn(w, doc)
  const payments = [...own, ...wages.filter(({ cashDate }) => !cashDate)]
  const draft = w.put(kind, doc.id, { status: states.draft })
  for (const payment of payments)
    // handed in again, it goes to those whom the process names then, and pays the owner of then
    if (payment.sheetId) {
      const levels = levelsOf(w, moneyProcess(payment.type))
      w.put('Payment', payment.id, { stage: 'held', level: 0, levels, person: undefined })
    } else w.remove('Payment', payment.id)
  freed(w, payments)
  withdrawn(w, kind, draft)
  return w.need(kind, doc.id)
}
