import { groupBy } from '../../src/utils/groupBy'
import { minus, sum } from '../../src/utils/money'
import type { World } from '../kernel/world'
import { amounts, bills, type Bill } from './bills'
import { roomsAsked, share } from './flows'

/** A bill with what it comes to; where rooms are asked for, their part of it. */
export interface Counted {
  bill: Bill
  due: number
  paid: number
  unpaid: number
}

const part = (row: Counted, fits: (room: string) => boolean): Counted => {
  const [due, paid] = [row.due, row.paid].map((amount) => share(amount, row.bill.rooms, fits)) as [number, number]
  return { ...row, due, paid, unpaid: minus(due, paid) }
}

/** The bills of a report. Its tables sum up these rows, and the lists behind its figures show them. */
export function counted(w: World, query: Record<string, any>, kinds?: Iterable<string>): Counted[] {
  const fits = roomsAsked(w, query)
  const rows = bills(w, query, kinds).map((bill) => {
    const { paid } = amounts(w, bill)
    return { bill, due: bill.real, paid, unpaid: minus(bill.real, paid) }
  })
  return fits ? rows.filter(({ bill }) => bill.rooms.some(fits)).map((row) => part(row, fits)) : rows
}

/** Bills by their rooms, or by what `keyOf` makes of these, such as the building. Each has its part of a bill over several. */
export function byRooms(rows: readonly Counted[], keyOf: (room: string) => string) {
  const parts = rows.flatMap((row) =>
    [...new Set(row.bill.rooms.map(keyOf))].map((key) => ({ key, row: part(row, (room) => keyOf(room) === key) })),
  )
  return groupBy(parts, ({ key }) => key).map((some) => ({ key: some[0]!.key, rows: some.map(({ row }) => row) }))
}

export const totals = (rows: readonly Counted[]) => ({
  due: sum(rows.map(({ due }) => due)),
  paid: sum(rows.map(({ paid }) => paid)),
  unpaid: sum(rows.map(({ unpaid }) => unpaid)),
})

export const quarterNames = ['第一季度', '第二季度', '第三季度', '第四季度']
export const quarterOf = (date: string) => Math.ceil(Number(date.slice(5, 7)) / 3)

/** What a year holds, by its quarters and their months, as far as there is anything. */
export function byQuarter<Row>(rows: readonly Row[], dateOf: (row: Row) => string) {
  const inOrder = rows.toSorted((a, b) => dateOf(a).localeCompare(dateOf(b)))
  return groupBy(inOrder, (row) => quarterOf(dateOf(row))).map((quarter) => ({
    name: quarterNames[quarterOf(dateOf(quarter[0]!)) - 1]!,
    rows: quarter,
    months: groupBy(quarter, (row) => dateOf(row).slice(0, 7)).map((month) => ({
      month: dateOf(month[0]!).slice(0, 7),
      rows: month,
    })),
  }))
}
