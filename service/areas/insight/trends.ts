import { monthsOfYear } from '../../model/period'

type Counting<Row, Count> = [
  last: unknown,
  rows: readonly Row[],
  day: (row: Row) => string,
  count: (rows: Row[]) => Count,
]

const years = (last: unknown) => [4, 3, 2, 1, 0].map((back) => String(Number(last) - back))

/** For the five years up to `last`. */
export const countsByYear = <Row, Count>(...[last, rows, day, count]: Counting<Row, Count>) =>
  years(last).map((year) => ({ year, ...count(rows.filter((row) => day(row).startsWith(year))) }))

/** For the year `last` and the one before it. */
export const countsByMonth = <Row, Count>(...[last, rows, day, count]: Counting<Row, Count>) =>
  years(last)
    .slice(-2)
    .map((year) => ({
      year,
      list: monthsOfYear(year).map((month) => count(rows.filter((row) => day(row).startsWith(month)))),
    }))
