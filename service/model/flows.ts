import { hasMoved } from '../../src/records/transfer'
import { round, sum } from '../../src/utils/money'
import { given } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { asked, billPaid, type Bill } from './bills'
import { period, within, type Days } from './period'
import type { Payment, Transfer } from './stored'

/** A payment that has moved, and the bill that says what for. */
export interface Flow {
  id: string
  date: string
  direction: Bill['direction']
  /** what has reached an account or left it; where rooms are asked for, their part of it */
  amount: number
  /** nobody has to check it any more */
  final: boolean
  payment: Payment
  bill: Bill
}

/** What a settlement has covered moves no money, and accounts that another team took along are none of ours. */
const month = ({ cashDate, planAmount, payAmount, fkAccountId }: Payment) =>
  cashDate && planAmount && (fkAccountId || !payAmount) ? cashDate.slice(0, 7) : ''
const deductedIn = ({ cashDate, deductionAmount }: Payment) => (cashDate && deductionAmount ? cashDate.slice(0, 7) : '')
/** by the month in which it was paid, and how much it was */
const ways = {
  moved: [month, ({ payAmount }: Payment) => payAmount],
  deducted: [deductedIn, ({ deductionAmount }: Payment) => deductionAmount],
} as const

/** What the bank keeps of a transfer between accounts is paid like any other money. */
const feeMonth = (transfer: Transfer) =>
  Number(transfer.commit) && hasMoved(transfer) ? transfer.financeTime.slice(0, 7) : ''
const feePayments = (transfers: readonly Transfer[]) =>
  transfers.map((transfer) => {
    const { id, commit, financeTime, fromFkAccountId } = transfer
    const money = { id: `${id}-fee`, planAmount: commit, payAmount: commit, stage: 'done' }
    const fee: Doc = { ...transfer, ...money, billId: id, cashDate: financeTime, fkAccountId: fromFkAccountId }
    return fee as Payment
  })

/** Of one day the last record comes first. Years of money are sorted, so no text is made for it. */
export const newest =
  <Row extends { id: string }>(dateOf: (row: Row) => string) =>
  (a: Row, b: Row) => {
    const [day, other] = [dateOf(a), dateOf(b)]
    return (day === other ? a.id < b.id : day < other) ? 1 : -1
  }
const newestFirst = (payments: readonly Payment[]) => payments.toSorted(newest(({ cashDate }) => cashDate!))

/** Tells the rooms that a query asks for: one, or those of a building. Nothing means all. */
export function roomsAsked(w: World, { fkHousingId, fkBuildingId }: Record<string, any>) {
  if (given(fkHousingId)) return (room: string) => room === String(fkHousingId)
  if (!given(fkBuildingId)) return undefined
  return (room: string) => w.get('RentHousing', room)?.fkBuildingId === String(fkBuildingId)
}

/** What of an amount falls to some of its rooms. All have equal parts, and the last one the odd cents. */
export function share(amount: number, rooms: readonly string[], fits: (room: string) => boolean) {
  const each = Math.trunc(round((amount * 100) / rooms.length)) / 100
  const last = round(amount - each * (rooms.length - 1))
  return sum(rooms.map((room, index) => (!fits(room) ? 0 : index < rooms.length - 1 ? each : last)))
}

/**
 * Money that has moved, the newest first. Every register, balance and report of money is a selection of these, so that a
 * total is always the sum of the list behind it. `deducted` are the payments that took what a settlement had left.
 */
export function flows(w: World, query: Record<string, any> = {}, way: keyof typeof ways = 'moved'): Flow[] {
  const [month, amountOf] = ways[way]
  const days = period(w.today, query)
  const months = days?.map((day) => day.slice(0, 7)) as Days | undefined
  const wanted = asked(w, query)
  const { fkAccountId, finalAuditFlag } = query
  const fits = roomsAsked(w, query)
  const moved = (each: string) => {
    const fees = way === 'moved' ? w.fold('RentTransfer', feeMonth, each, feePayments) : []
    const payments = w.fold('Payment', month, each, newestFirst)
    return fees.length ? newestFirst([...payments, ...fees]) : payments
  }
  return [...new Set([...w.values('Payment', month), ...w.values('RentTransfer', feeMonth)])]
    .filter((each) => each && within(each, months))
    .sort()
    .reverse()
    .flatMap(moved)
    .filter(
      (payment) => within(payment.cashDate!, days) && (!given(fkAccountId) || payment.fkAccountId === fkAccountId),
    )
    .map((payment) => ({ payment, bill: billPaid(w, payment) }))
    .filter(({ bill }) => wanted(bill) && (!fits || bill.rooms.some(fits)))
    .map(({ payment, bill }) => ({
      id: payment.id,
      date: payment.cashDate!,
      direction: bill.direction,
      amount: fits ? share(amountOf(payment), bill.rooms, fits) : amountOf(payment),
      final: payment.stage === 'done',
      payment,
      bill,
    }))
    .filter(({ final }) => !given(finalAuditFlag) || Number(final) === Number(finalAuditFlag))
}
