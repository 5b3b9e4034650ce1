import { hasMoved } from '../../src/records/transfer'
import { round, sum } from '../../src/utils/money'
import { isGiven } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { billFilter, billOfPayment, type Bill } from './bills'
import { isWithin, period, type Days } from './period'
import type { Payment, Transfer } from './stored'

/** A flow: a payment that has moved, with its bill. */
export interface Flow {
  id: string
  date: string
  direction: Bill['direction']
  /** the amount on the account, or the part of the queried rooms */
  amount: number
  /** true once it has been reviewed */
  final: boolean
  payment: Payment
  bill: Bill
}

/**
 * The month of a payment that has moved money; empty for amounts that a settlement covered, and for accounts that
 * another team has taken along.
 */
const movedMonth = ({ cashDate, planAmount, payAmount, fkAccountId }: Payment) =>
  cashDate && planAmount && (fkAccountId || !payAmount) ? cashDate.slice(0, 7) : ''
const deductedMonth = ({ cashDate, deductionAmount }: Payment) =>
  cashDate && deductionAmount ? cashDate.slice(0, 7) : ''
/** two kinds of flows, each with its month and its amount */
const ways = {
  moved: [movedMonth, ({ payAmount }: Payment) => payAmount],
  deducted: [deductedMonth, ({ deductionAmount }: Payment) => deductionAmount],
} as const

/** The month of a transfer's bank fee, which counts as a payment. */
const feeMonth = (transfer: Transfer) =>
  Number(transfer.commit) && hasMoved(transfer) ? transfer.financeTime.slice(0, 7) : ''
const feePayments = (transfers: readonly Transfer[]) =>
  transfers.map((transfer) => {
    const { id, commit, financeTime, fromFkAccountId } = transfer
    const money = { id: `${id}-fee`, planAmount: commit, payAmount: commit, stage: 'done' }
    const fee: Doc = { ...transfer, ...money, billId: id, cashDate: financeTime, fkAccountId: fromFkAccountId }
    return fee as Payment
  })

/** Sorts newest first, within a day by id. It compares without building strings, since it sorts years of payments. */
export const latestFirst =
  <Row extends { id: string }>(dateOf: (row: Row) => string) =>
  (a: Row, b: Row) => {
    const [day, other] = [dateOf(a), dateOf(b)]
    return (day === other ? a.id < b.id : day < other) ? 1 : -1
  }
const sortPayments = (payments: readonly Payment[]) => payments.toSorted(latestFirst(({ cashDate }) => cashDate!))

/** Returns a filter for the rooms of a query: a single one, or those of a building. Undefined means all rooms. */
export function roomFilter(w: World, { fkHousingId, fkBuildingId }: Record<string, any>) {
  if (isGiven(fkHousingId)) return (room: string) => room === String(fkHousingId)
  if (!isGiven(fkBuildingId)) return undefined
  return (room: string) => w.get('RentHousing', room)?.fkBuildingId === String(fkBuildingId)
}

/**
 * The part of an amount for some of its rooms. All rooms have equal parts, and the last one takes the rounding
 * difference.
 */
export function amountForRooms(amount: number, rooms: readonly string[], fits: (room: string) => boolean) {
  const each = Math.trunc(round((amount * 100) / rooms.length)) / 100
  const last = round(amount - each * (rooms.length - 1))
  return sum(rooms.map((room, index) => (!fits(room) ? 0 : index < rooms.length - 1 ? each : last)))
}

/**
 * All flows that match a query, newest first. Every register, balance and report selects from these, so that a total
 * always equals the list behind it. `deducted` gives the payments that used a settlement's credit. `some` selects
 * payments before their bills are read, which is much faster.
 */
export function flows(
  w: World,
  query: Record<string, any> = {},
  way: keyof typeof ways = 'moved',
  some = (_: Payment) => true,
): Flow[] {
  const [month, amountOf] = ways[way]
  const days = period(w.today, query)
  const months = days?.map((day) => day.slice(0, 7)) as Days | undefined
  const wanted = billFilter(w, query)
  const { fkAccountId, finalAuditFlag } = query
  const fits = roomFilter(w, query)
  const divides = fits && !query.transfers // whoever deletes a flow deletes all of it
  const paymentsIn = (each: string) => {
    const fees = way === 'moved' ? w.fold('RentTransfer', feeMonth, each, feePayments) : []
    const payments = w.fold('Payment', month, each, sortPayments)
    return fees.length ? sortPayments([...payments, ...fees]) : payments
  }
  return [...new Set([...w.values('Payment', month), ...w.values('RentTransfer', feeMonth)])]
    .filter((each) => each && isWithin(each, months))
    .sort()
    .reverse()
    .flatMap(paymentsIn)
    .filter(
      (payment) =>
        isWithin(payment.cashDate!, days) &&
        (!isGiven(fkAccountId) || payment.fkAccountId === fkAccountId) &&
        some(payment),
    )
    .map((payment) => ({ payment, bill: billOfPayment(w, payment) }))
    .filter(({ bill }) => wanted(bill) && (!fits || bill.rooms.some(fits)))
    .map(({ payment, bill }) => ({
      id: payment.id,
      date: payment.cashDate!,
      direction: bill.direction,
      amount: divides ? amountForRooms(amountOf(payment), bill.rooms, fits) : amountOf(payment),
      final: payment.stage === 'done',
      payment,
      bill,
    }))
    .filter(({ final }) => !isGiven(finalAuditFlag) || Number(final) === Number(finalAuditFlag))
}
