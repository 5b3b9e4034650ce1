import { minus, round, sum, type Amount } from '../../src/utils/money'
import { isGiven } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { actsAsSubmitter, levelsOf, mayDecide, moneyProcess, refuseOthers, type Level } from './approvals'
import { usableAccount } from './balance'
import {
  amounts,
  billOf,
  isBill,
  livePayments,
  paymentFault,
  paymentsUnder,
  updateBill,
  updateFreedBills,
  type Bill,
} from './bills'
import { noteDecision } from './decisionNews'
import { wasEnteredAgain } from './decisions'
import {
  approvalDocument,
  approvalEffect,
  approvalStates,
  billsOfDocument,
  canBeCorrected,
  documentName,
  finishWithdrawal,
  firstDocumentNames,
  newApproval,
  refuseHandled,
} from './documents'
import { payeeAccount } from './payee'
import type { Payment } from './stored'
import { formerBookingDay } from './takenBack'

/**
 * The stage of a payment, which is one amount on one bill. Registers, queues, flows, balances and reports are views of
 * payments. held: its sheet is not submitted yet; audit: waits for approval; book: waits to be paid or received;
 * review: has moved and waits for its review; done: reviewed; returned: rejected, and open again on its bill.
 */
export type Stage = 'held' | 'audit' | 'book' | 'review' | 'done' | 'returned'

export interface NewPayment {
  /** the amount on the bill */
  planAmount: Amount
  /** the channel's fee; the rest reaches the account */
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

/** The place of a payment that waits to be paid or received. */
export const bookingPlace = (levels: Level[]) => ({
  stage: 'book' as const,
  level: levels.findIndex(({ flowFlag }) => flowFlag),
})

/** The stage at a level: levels before the booking one are audits, those after it reviews. */
function stageAt(levels: Level[], level: number): Stage {
  const { level: booking } = bookingPlace(levels)
  return level >= levels.length ? 'done' : level < booking ? 'audit' : level === booking ? 'book' : 'review'
}

/**
 * Refuses if the open amount of a bill has changed since the user saw it: the same money could otherwise be registered
 * twice.
 */
export function checkOpenAmounts(w: World, seen: readonly (readonly [billId: unknown, open: unknown])[]) {
  const changed = seen.flatMap(([id, open]) =>
    isGiven(open) && Number(open) !== amounts(w, billOf(w, id)).open ? [id] : [],
  )
  if (changed.length) refuse(`${seen.length > 1 ? firstDocumentNames(w, changed) : '该账单'}刚有变动，请核对后重试`)
}

/** Refuses a payment on a barred bill, or one that uses a barred settlement as credit. */
function refuseBarred(w: World, bill: Bill, deductionBillId: unknown) {
  const reason = paymentFault(w, bill) ?? (deductionBillId ? paymentFault(w, billOf(w, deductionBillId)) : undefined)
  if (reason) refuse(reason)
}

/** Checks a new payment and returns its stored fields. The second of two users finds only what the first left open. */
function paymentFields(w: World, billId: unknown, fields: NewPayment) {
  const bill = billOf(w, billId)
  const plan = round(fields.planAmount)
  const deduction = round(fields.deductionAmount)
  const commission = round(fields.commission)
  const whole = sum([plan, deduction])
  const { open } = amounts(w, bill)
  if (!bill.counts) refuse(`${documentName(w, billId)}尚未生效或已免除，请返回列表查看`)
  if (plan < 0 || deduction < 0 || whole <= 0) refuse('请填写正确的金额')
  if (whole > open) refuse(`${documentName(w, billId)}的金额超过未发起金额（${open}元），请核对`)
  if (deduction > 0 && deduction > settlementCredit(w, fields.deductionBillId, bill.direction))
    refuse('剩余抵扣金额不足')
  if (commission < 0 || commission > plan) refuse('手续费不能超过客户支付金额')
  refuseBarred(w, bill, deduction > 0 && fields.deductionBillId)

  const levels = levelsOf(w, moneyProcess(bill.direction))
  return {
    // `payDate` may lie after today, since around midnight the clocks of phones may be ahead
    ...fields,
    billId: bill.doc.id,
    masterId: bill.masterId,
    type: bill.direction,
    planAmount: plan,
    commission,
    payAmount: minus(plan, commission),
    deductionAmount: deduction,
    deductionBillId: deduction ? fields.deductionBillId : '',
    /** true if it pays the whole open amount */
    closes: whole === open,
    levels,
    level: 0,
    stage: fields.sheetId ? 'held' : stageAt(levels, 0),
  }
}

/** Registers money on a bill without a submission, so that answers go to the submitter of the approved document. */
export function addPayment(w: World, billId: unknown, fields: NewPayment, createName = w.member?.name) {
  const payment = w.add('Payment', { ...paymentFields(w, billId, fields), createName })
  updateBill(w, billOf(w, billId))
  return payment
}

/** Registers money on a bill, and notes who submitted it. */
export function registerPayment(w: World, billId: unknown, fields: NewPayment): Payment {
  const payment = addPayment(w, billId, fields)
  noteDecision(w, { docId: payment.billId, paymentId: payment.id, status: 1, amount: payment.planAmount })
  return payment
}

/** Submits a returned collection again, with corrections. Refuses if its money was registered anew meanwhile. */
export function correctPayment(w: World, id: unknown, fields: Partial<NewPayment>): Payment {
  const returned = w.need('Payment', id)
  const { billId, stage, ...before } = returned
  if (stage !== 'returned' || before.sheetId || wasEnteredAgain(w, returned)) refuseHandled(w, [id])
  const payment = w.put('Payment', id, paymentFields(w, billId, { ...(before as Doc & NewPayment), ...fields }))
  updateBill(w, billOf(w, billId))
  noteDecision(w, { docId: billId, paymentId: payment.id, status: 1, amount: payment.planAmount })
  return payment
}

/** The credit left on a settlement, which can pay bills of the other direction. */
export function settlementCredit(w: World, settlementId: unknown, direction: Bill['direction']) {
  if (!settlementId) return 0
  const settlement = billOf(w, settlementId)
  return settlement.counts && settlement.direction !== direction ? Math.max(0, amounts(w, settlement).open) : 0
}

interface PaymentDecision {
  agree: boolean
  memo?: string
  /** for booking: day, account and vouchers */
  cashDate?: string
  fkAccountId?: string
  picPaths?: string
}

/** Payments at a stage by any id: their own, or that of their bill, contract, sheet or group. */
export function paymentsAtStage(w: World, stage: Stage, id: unknown): Payment[] {
  const own = w.get('Payment', id)
  return (own ? [own] : paymentsUnder(w, id)).filter((payment) => payment.stage === stage)
}

/**
 * Moves payments one step forward or back, all of them or none. `fits` selects the bills of the caller's queue; others
 * are refused like missing ones.
 */
export function decidePayments(
  w: World,
  stage: Stage,
  ids: unknown[],
  step: PaymentDecision,
  fits = (_: Bill) => true,
): Payment[] {
  const found = ids.map((id) => paymentsAtStage(w, stage, id).filter(({ billId }) => fits(billOf(w, billId))))
  if (!ids.length) refuse('请至少选择一项')
  const gone = ids.filter((_, index) => !found[index]!.length)
  if (gone.length) refuseHandled(w, gone)
  const payments = [...new Set(found.flat())]
  /** several wages of a month count as one sheet */
  const sheetOf = (payment: Payment) =>
    payments.some((other) => other !== payment && other.masterId === payment.masterId) &&
    approvalDocument(w, billOf(w, payment.billId))?.doc.id
  const isDecided = (other: Payment) =>
    payments.some(({ id }) => id === other.id) ||
    other.stage === 'returned' ||
    // the lines of a sheet may be submitted one after another
    (step.agree && Boolean(other.sheetId) && other.stage !== stage)
  const gathered = new Set(payments.flatMap(({ sheetId, groupId }) => sheetId || groupId || []))
  /** the sheets and groups that are decided on as a whole */
  const wholes = new Set([...gathered].filter((id) => paymentsUnder(w, id).every(isDecided)))
  /** one message for each sheet or group, not for each bill */
  const announced = new Set<string>()
  return payments.map((payment) => {
    const gatheredOn = payment.sheetId || payment.groupId
    const one = gatheredOn ? wholes.has(gatheredOn) && gatheredOn : sheetOf(payment)
    const whole = (step.agree || stage !== 'review') && one
    // submitting the lines of an approved sheet sends no message
    const about = stage === 'held' && step.agree ? '' : !whole ? payment.billId : announced.has(whole) ? '' : whole
    if (whole) announced.add(whole)
    return decidePayment(w, payment, step, about)
  })
}

function decidePayment(w: World, payment: Payment, step: PaymentDecision, about: string): Payment {
  const { levels, level, stage, planAmount, type } = payment
  const desk = stage === 'book' || stage === 'review' ? stage : 'audit'
  if (stage !== 'held' && !mayDecide(w, levels[level], desk)) refuse('您没有处理该单据的权限')
  const status = step.agree ? 3 : 4
  // before `noteDecision`, since a payment takes the day of a former one only until its own booking is stored
  const next = step.agree ? agreedFields(w, payment, step) : undefined
  const entry = { docId: payment.billId, paymentId: payment.id, type, memo: step.memo, amount: planAmount }
  const { cashDate } = next ?? payment
  noteDecision(w, { ...entry, status, desk, cashDate }, stage === 'held' ? undefined : levels[level], about)
  const put = (fields: object) => w.put('Payment', payment.id, fields)
  if (next) return put(next)
  // payments that have moved go back to the booking step; others free the amount on their bill
  if (stage === 'review')
    return put({ ...bookingPlace(levels), ...unbookedFields(payment), bookedOn: payment.cashDate })
  const bill = billOf(w, payment.billId)
  const returned = put({ stage: 'returned' })
  reopenApproval(w, returned)
  updateFreedBills(w, [payment])
  if (payment.type === 1 && !payment.sheetId) keepBillOpen(w, bill)
  return returned
}

/**
 * Keeps a claim after its payment was removed, if the contract no longer claims it: the payment can then be entered
 * again, or the claim waived. Late charges are computed from their days alone.
 */
function keepBillOpen(w: World, { doc, kind, real }: Bill) {
  // the bill of a loan that was entered by mistake is gone with its payment
  if (!w.find(doc.id) || doc.lateBillId) return
  if (billOf(w, doc.id).real < real) w.put(kind, doc.id, { reopened: real })
}

/**
 * The day on which a payment is booked unless the user chooses another, but at most today: the one with which it was
 * registered, that of its refused booking, or else that of a former payment that it replaces. For paid money the refused
 * booking comes first, since it was entered later; received money may have been corrected with a new day since.
 */
export function proposedDay(w: World, payment: Payment) {
  const { type, payDate, bookedOn, billId } = payment
  const day =
    (type === 2 ? bookedOn || payDate : payDate || bookedOn) || formerBookingDay(w, billOf(w, billId), payment)
  return day && day > w.today ? w.today : day
}
/** The different proposed days of several payments, with a comma between them. */
export const proposedDays = (w: World, payments: readonly Payment[]) =>
  [...new Set(payments.map((payment) => proposedDay(w, payment)))].join()

/**
 * The fields of a payment whose booking was refused or deleted: only what was registered stays. Payments that an earlier
 * version has booked don't store that. Outgoing ones then had neither vouchers nor a remark, except on sheets.
 */
const unbookedFields = ({ registered, type, sheetId }: Payment) => ({
  cashDate: '',
  fkAccountId: '',
  fkProjectId: undefined,
  payeeAccount: undefined,
  ...(registered ?? (type === 2 && !sheetId && { picPaths: '', memo: '' })),
  registered: undefined,
})

const joinTexts = (mark: string, ...texts: (string | undefined)[]) => [...new Set(texts)].filter(Boolean).join(mark)

function agreedFields(
  w: World,
  payment: Payment,
  { cashDate, fkAccountId, picPaths, memo }: PaymentDecision,
): Partial<Payment> {
  const { levels, level, stage } = payment
  // lines of a sheet always pass an audit, even if the process has none
  if (stage === 'held') return { stage: 'audit', level: 0 }
  const reached = stage === 'audit' && stageAt(levels, level) === 'book' ? level : level + 1
  const place = { stage: stageAt(levels, reached), level: reached }
  if (stage !== 'book') return place
  // of several payments with a day for each, new ones are paid today
  const day = cashDate || proposedDay(w, payment) || w.today
  if (payment.payAmount > 0) usableAccount(w, fkAccountId, '请选择账户')
  const bill = billOf(w, payment.billId)
  // the deposit that a settlement returns may have been deleted since its payment was registered
  refuseBarred(w, bill, payment.deductionBillId)
  // what an approval registers has neither; earlier versions kept the vouchers and the remark of a refused booking
  const isBare = payment.type === 2 && approvalEffect(approvalDocument(w, bill)?.kind ?? '') === registerAgreedPayments
  const before: Partial<Payment> = isBare ? {} : payment
  const registered = { picPaths: before.picPaths ?? '', memo: before.memo ?? '' }
  return {
    ...place,
    cashDate: day,
    fkAccountId,
    picPaths: joinTexts(',', registered.picPaths, picPaths),
    memo: joinTexts('；', registered.memo, memo),
    registered,
    payeeAccount: payeeAccount(w, bill, payment),
  }
}

/** After a payment was returned, its document needs approval again. From a sheet, only the line is removed. */
function reopenApproval(w: World, { billId, sheetId }: Payment) {
  if (sheetId) {
    const emptied = w.by('Payment', 'sheetId', sheetId).every(({ stage }) => stage === 'returned')
    if (emptied) w.put('RentCollect', sheetId, { status: approvalStates.rejected })
    return
  }
  const approved = approvalDocument(w, billOf(w, billId))
  if (!approved) return
  const { kind, doc } = approved
  const left = billsOfDocument(w, doc).some(({ id }) => amounts(w, billOf(w, id)).raised > 0)
  // other payments of a settlement stay, and its rest waits in the payment queue
  if (left && doc.feeItemList) return
  // a rejected rest waits for its submitter
  w.put(
    kind,
    doc.id,
    left && doc.status !== approvalStates.rejected ? newApproval : { status: approvalStates.rejected },
  )
}

/** The rest of a bill's channel fee that earlier payments have not covered. */
function feeLeft(w: World, id: string, planAmount: number) {
  const left = minus(billOf(w, id).fee, sum(livePayments(w, id).map(({ commission }) => commission)))
  return Math.min(Math.max(left, 0), planAmount)
}

/**
 * Registers the payments of an approved document. If less was agreed than requested, the rest waits for approval again.
 */
export function registerAgreedPayments(doc: Doc, w: World, amount?: number) {
  const open = ({ id }: Doc) => amounts(w, billOf(w, id)).open
  const bills = billsOfDocument(w, doc)
  for (const bill of bills) {
    const planAmount = amount ?? open(bill)
    if (open(bill) > 0)
      addPayment(w, bill.id, { planAmount, commission: feeLeft(w, bill.id, planAmount) }, doc.createName)
  }
  if (bills.some((bill) => open(bill) > 0)) w.put(w.find(doc.id)!.kind, doc.id, newApproval)
}

/** Withdraws a payment that has not been booked; its amount is open again. */
export function cancelPayment(w: World, id: unknown) {
  const payment = w.need('Payment', id)
  // amounts covered by an earlier settlement have moved no money
  if (payment.cashDate && payment.payAmount) refuse('该记录已入账，不能撤回；如有误请管理员删除流水')
  if (payment.sheetId) refuse('该记录在汇总单中，请撤回汇总单')
  const bill = billOf(w, payment.billId)
  w.remove('Payment', payment.id)
  updateFreedBills(w, [payment])
  keepBillOpen(w, bill)
}

/**
 * Deletes a payment that was booked by mistake. Its amount is open again, and its document needs approval again. A
 * sheet keeps the payment as a returned line, so that its submitter can submit the bill again; the day of the flow then
 * takes the place of the one with which it was registered.
 */
export function deleteFlow(w: World, id: unknown) {
  const payment = w.need('Payment', id, '流水不存在或已删除')
  if (!payment.cashDate) refuse('该流水未入账')
  const bill = billOf(w, payment.billId)
  if (payment.sheetId)
    w.put('Payment', payment.id, {
      picPaths: '',
      payDate: undefined,
      bookedOn: undefined,
      ...unbookedFields(payment),
      stage: 'returned',
    })
  else w.remove('Payment', payment.id)
  reopenApproval(w, payment)
  updateFreedBills(w, [payment])
  keepBillOpen(w, bill)
}

/**
 * The payments of a document: on the bill itself or a sheet's lines, on each wage of a wage sheet, and those that use
 * it as credit.
 */
function documentPayments(w: World, { id }: Doc) {
  const live = (field: keyof Payment) => w.by('Payment', field, id).filter(({ stage }) => stage !== 'returned')
  return { own: [...live('billId'), ...live('sheetId')], wages: live('masterId'), credit: live('deductionBillId') }
}

/**
 * Returns a message if a document can't be withdrawn. On a wage sheet, paid wages stay and only the others are
 * withdrawn.
 */
function withdrawalFault(w: World, doc: Doc) {
  const { own, wages, credit } = documentPayments(w, doc)
  const hasMoved = ({ cashDate }: Payment) => Boolean(cashDate)
  if (doc.status !== approvalStates.pending && doc.status !== approvalStates.agreed) return '该单据已处理，不能撤回'
  if (own.some(hasMoved) || (doc.status === approvalStates.agreed && wages.length && wages.every(hasMoved)))
    return '该单据已入账，不能撤回；如有误请管理员删除流水'
  if (own.some(({ sheetId }) => sheetId && sheetId !== doc.id)) return '该单据在汇总单中，请先撤回汇总单'
  if (credit.length) return '该单据已用于抵扣，请先撤回抵扣收款'
}

/**
 * Returns a message if a document's submitter can't withdraw it. Payments that its approval has registered are
 * withdrawn with it; those that others have registered must be withdrawn by them before.
 */
function recallFault(w: World, kind: string, doc: Doc) {
  const { status, levels } = doc
  if (canBeCorrected(doc)) return '该单据已退回，请返回列表修改'
  if (levels && approvalEffect(kind) === registerAgreedPayments) return withdrawalFault(w, doc)
  if (isBill(kind) && amounts(w, billOf(w, doc.id)).raised)
    return '该单据已有收付款或抵扣，请先撤回，或请管理员删除流水'
  if (!levels || (status !== approvalStates.pending && !isBill(kind))) return '该单据已审核，不能撤回'
}

export const mayRecall = (w: World, kind: string, doc: Doc) => !recallFault(w, kind, doc) && actsAsSubmitter(w, doc)

export function recallDocument(w: World, id: unknown) {
  const { kind, doc } = w.find(id) ?? refuse('单据不存在或已删除')
  refuseOthers(w, doc, '撤回')
  const fault = recallFault(w, kind, doc)
  if (fault) refuse(fault)
  return withdrawDocument(w, kind, doc.id)
}

/** Turns a document into a draft again, if none of its money has moved. A sheet keeps its lines. */
export function withdrawDocument(w: World, kind: string, id: unknown) {
  const doc = w.need(kind, id)
  const fault = withdrawalFault(w, doc)
  if (fault) refuse(fault)
  const { own, wages } = documentPayments(w, doc)
  const payments = [...own, ...wages.filter(({ cashDate }) => !cashDate)]
  const draft = w.put(kind, doc.id, { status: approvalStates.draft })
  for (const payment of payments)
    // when the sheet is submitted again, its lines follow the process of that time and go to the owner of that time
    if (payment.sheetId) {
      const levels = levelsOf(w, moneyProcess(payment.type))
      w.put('Payment', payment.id, { stage: 'held', level: 0, levels, person: undefined })
    } else w.remove('Payment', payment.id)
  updateFreedBills(w, payments)
  finishWithdrawal(w, kind, draft)
  return w.get(kind, doc.id) ?? draft
}
