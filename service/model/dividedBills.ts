import { groupBy } from '../../src/utils/groupBy'
import { minus, sum } from '../../src/utils/money'
import type { World } from '../kernel/world'
import { amounts, billFilter, billOfPayment, bills, type Bill } from './bills'
import { amountForRooms, roomFilter } from './flows'
import type { Payment } from './stored'

/** A bill, or a part of one, with its amounts. */
export interface DividedBill {
  bill: Bill
  due: number
  paid: number
  unpaid: number
}

/** The result names only these rooms, and can be divided further. */
const partForRooms = ({ bill, ...row }: DividedBill, fits: (room: string) => boolean): DividedBill => {
  const [due, paid] = [row.due, row.paid].map((amount) => amountForRooms(amount, bill.rooms, fits)) as [number, number]
  return { bill: { ...bill, rooms: bill.rooms.filter(fits) }, due, paid, unpaid: minus(due, paid) }
}

const bookedPayments = (payments: readonly Payment[]) =>
  payments.filter(({ cashDate, planAmount }) => cashDate && planAmount)

/**
 * Divides a bill: payments for another company or other rooms belong to these, as among the flows. The rest belongs to
 * the bill's own.
 */
function divideBill(w: World, bill: Bill): DividedBill[] {
  const { paid } = amounts(w, bill)
  const others = (paid ? w.fold('Payment', 'billId', bill.doc.id, bookedPayments) : [])
    .map((payment) => ({
      // fees that a property company got are still the owner's bills
      bill: billOfPayment(w, payment.payeeId ? { ...payment, payeeId: undefined } : payment, bill),
      due: payment.planAmount,
      paid: payment.planAmount,
      unpaid: 0,
    }))
    .filter((part) => part.bill !== bill)
  const apart = sum(others.map((part) => part.paid))
  const rest = { bill, due: minus(bill.real, apart), paid: minus(paid, apart), unpaid: minus(bill.real, paid) }
  return others.length && !rest.due ? others : [rest, ...others]
}

/**
 * The bills of a report, divided by company and rooms. Its tables sum up these rows; the lists behind its figures join
 * the parts of each bill again with `joinParts`.
 */
export function dividedBills(w: World, query: Record<string, any>, kinds?: Iterable<string>): DividedBill[] {
  const { fkCompanyId, fkHousingId, ...others } = query
  const fits = roomFilter(w, query)
  const wanted = billFilter(w, { fkCompanyId, fkHousingId })
  const rows = bills(w, others, kinds)
    .flatMap((bill) => divideBill(w, bill))
    .filter(({ bill }) => wanted(bill))
  return fits ? rows.filter(({ bill }) => bill.rooms.some(fits)).map((row) => partForRooms(row, fits)) : rows
}

export const joinParts = (rows: readonly DividedBill[]): DividedBill[] =>
  groupBy(rows, ({ bill }) => bill.doc.id).map((some) =>
    some.length === 1 ? some[0]! : { bill: some[0]!.bill, ...billTotals(some) },
  )

/**
 * Groups bills by room, or by the key that `keyOf` gives a room, such as its building. A bill over several rooms is
 * divided.
 */
export function groupByRoom(rows: readonly DividedBill[], keyOf: (room: string) => string) {
  const parts = rows.flatMap((row) =>
    [...new Set(row.bill.rooms.map(keyOf))].map((key) => ({
      key,
      row: partForRooms(row, (room) => keyOf(room) === key),
    })),
  )
  return groupBy(parts, ({ key }) => key).map((some) => ({ key: some[0]!.key, rows: some.map(({ row }) => row) }))
}

export const billTotals = (rows: readonly DividedBill[]) => ({
  due: sum(rows.map(({ due }) => due)),
  paid: sum(rows.map(({ paid }) => paid)),
  unpaid: sum(rows.map(({ unpaid }) => unpaid)),
})
