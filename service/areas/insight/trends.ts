import { monthsOf } from '../../model/period'

type Counting<Row, Count> = [
  last: unknown,
  rows: readonly Row[],
  day: (row: Row) => string,
  count: (rows: Row[]) => Count,
]

const years = (last: unknown) => [4, 3, 2, 1, 0].map((back) => String(Number(last) - back))

/** What the rows of each of five years come to. */
export const byYear = <Row, Count>(...[last, rows, day, count]: Counting<Row, Count>) =>
  years(last).map((year) => ({ year, ...count(rows.filter((row) => day(row).startsWith(year))) }))

/** What those of each month of a year and the one before it come to. */
export const byMonth = <Row, Count>(...[last, rows, day, count]: Counting<Row, Count>) =>
  years(last)
    .slice(-2)
    .map((year) => ({
      year,
      list: monthsOf(year).map((month) => count(rows.filter((row) => day(row).startsWith(month)))),
    }))
