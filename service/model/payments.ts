import { minus, round, sum, type Amount } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { levelsOf, mayDecide, note, processes, type Level } from './approvals'
import { amounts, billOf } from './bills'

/**
 * One amount on one bill, stored once; registers, queues, flows, balances and reports are all views of it.
 * held: its sheet is not put forward yet; audit: waits for approval; book: for being paid or received;
 * review: the money has moved and is checked; done; returned: rejected, and open again on its bill.
 */
export type Stage = 'held' | 'audit' | 'book' | 'review' | 'done' | 'returned'

interface Raise {
  /** counts on the bill */
  planAmount: Amount
  /** what the channel keeps; the rest reaches the account */
  commission?: Amount
  deductionAmount?: Amount
  deductionBillId?: string
  payDate?: string
  payMethod?: unknown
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

/** Registers money on a bill. Whoever comes second finds only what the first has left open. */
export function raise(w: World, billId: unknown, fields: Raise): Doc {
  const bill = billOf(w, billId)
  const plan = round(fields.planAmount)
  const deduction = round(fields.deductionAmount)
  if (!bill.counts) refuse('该账单不可登记')
  if (plan < 0 || deduction < 0 || sum([plan, deduction]) <= 0) refuse('请填写正确的金额')
  const { open } = amounts(w, bill)
  if (sum([plan, deduction]) > open) refuse('金额超过未发起金额，请刷新后重试')
  if (deduction > 0 && deduction > creditOf(w, fields.deductionBillId)) refuse('剩余抵扣金额不足')
  const commission = round(fields.commission)
  if (commission < 0 || commission > plan) refuse('手续费不能超过客户支付金额')

  const levels = levelsOf(w, bill.direction === 1 ? processes.moneyIn : processes.moneyOut)
  const payment = w.add('Payment', {
    ...fields,
    billId: bill.doc.id,
    masterId: bill.masterId,
    type: bill.direction,
    planAmount: plan,
    commission,
    payAmount: round(minus(plan, commission)),
    deductionAmount: deduction,
    deductionBillId: deduction ? fields.deductionBillId : '',
    /** nothing was open after it */
    closes: sum([plan, deduction]) === open,
    createName: w.member?.name,
    levels,
    level: 0,
    stage: fields.sheetId ? 'held' : stageAt(levels, 0),
  })
  note(w, { docId: bill.doc.id, paymentId: payment.id, status: 1, amount: plan })
  return payment
}

/** What a settlement in the counterpart's favour still has to give. */
export function creditOf(w: World, settlementId: unknown) {
  return settlementId ? Math.max(0, amounts(w, billOf(w, settlementId)).open) : 0
}

export interface Step {
  agree: boolean
  memo?: string
  /** when money moves: the day, the account and the vouchers */
  cashDate?: string
  fkAccountId?: string
  picPaths?: string
}

/** Payments at a stage by any id that names them: their own, or their bill's, contract's, sheet's or group's. */
export function waiting(w: World, stage: Stage, id: unknown): Doc[] {
  const own = w.get('Payment', id)
  const named = own
    ? [own]
    : ['billId', 'masterId', 'sheetId', 'groupId'].flatMap((field) => (id ? w.by('Payment', field, id) : []))
  return named.filter((payment) => payment.stage === stage)
}

/** Takes payments one step on or back, all of them or none. */
export function move(w: World, stage: Stage, ids: unknown[], step: Step): Doc[] {
  const found = ids.map((id) => waiting(w, stage, id))
  if (!ids.length || found.some((payments) => !payments.length)) refuse('单据已被处理，请刷新后重试')
  return [...new Set(found.flat())].map((payment) => moveOne(w, payment, step))
}

function moveOne(w: World, payment: Doc, { agree, memo, ...booking }: Step): Doc {
  const { levels, level, stage } = payment as unknown as { levels: Level[]; level: number; stage: Stage }
  if (stage !== 'held' && !mayDecide(w, levels[level])) refuse('您没有处理该单据的权限')
  note(w, { docId: payment.billId, paymentId: payment.id, status: agree ? 3 : 4, memo, amount: payment.planAmount })
  const put = (fields: object) => w.put('Payment', payment.id, fields)
  if (!agree) {
    // money that has moved goes back to where it is booked; all else frees the amount on its bill
    if (stage !== 'review') return put({ stage: 'returned' })
    const booked = levels.findIndex((step) => step.flowFlag)
    return put({ stage: 'book', level: booked, cashDate: '', fkAccountId: '' })
  }
  // lines of a sheet are always audited, even where the process knows no audit
  if (stage === 'held') return put({ stage: 'audit', level: 0 })
  const next = stage === 'audit' && stageAt(levels, level) === 'book' ? level : level + 1
  if (stage !== 'book') return put({ stage: stageAt(levels, next), level: next })
  if (!booking.cashDate) refuse('请选择日期')
  if (payment.payAmount > 0 && !w.get('RentAccount', booking.fkAccountId)) refuse('请选择账户')
  return put({ ...booking, picPaths: booking.picPaths || payment.picPaths, stage: stageAt(levels, next), level: next })
}

/** Takes back what has not been booked yet; the amount is open again. */
export function cancel(w: World, id: unknown) {
  const payment = w.need('Payment', id)
  if (payment.cashDate) refuse('该记录已入账，不能撤回')
  w.remove('Payment', payment.id)
}

/** Money that has moved. Balances and reports of money are sums over these. */
export const flows = (w: World): Doc[] => w.all('Payment').filter((payment) => payment.cashDate)
