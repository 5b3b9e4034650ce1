import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { sum } from '../../../src/utils/money'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { dividedBills, type DividedBill } from '../../model/dividedBills'
import { seesMoney, worksIn } from '../../model/people'
import { groupByQuarter, quarterOf } from '../../model/period'
import { builtInSubject, subjectOf } from '../../model/subjects'

type Query = Record<string, any>

/** The subjects that have a column of their own. All else under 税费 stands in the third one. */
const columns = ['增值税及附加', '企业所得税']

/** The column of a tax, found by name if a team added the subject before it was built in. */
const columnOf = (w: World, { bill }: DividedBill) => {
  const { key, name } = subjectOf(w, bill.feeItemId)!
  return columns.indexOf(key ?? name)
}

/** Taxes of a year by months and quarters, and the quarters beside those of the year before. */
const report =
  (part: 'paid' | 'unpaid') =>
  ({ fkCompanyId, billYear }: Query, w: World) => {
    const { id: fkFeeItemId } = builtInSubject(w, '税费')
    const taxes = (billYear: number) =>
      dividedBills(w, { fkCompanyId, billYear, fkFeeItemId, inOutType: 2 }).filter((row) => row[part])
    const total = (rows: readonly DividedBill[]) => sum(rows.map((row) => row[part]))
    const line = (month: string, rows: readonly DividedBill[]) => {
      const [taxOne, taxTwo, taxThree] = [0, 1, -1].map((at) => total(rows.filter((row) => columnOf(w, row) === at)))
      return { month, taxOne, taxTwo, taxThree, total: total(rows) }
    }
    const dueOf = ({ bill }: DividedBill) => bill.due
    const names = ['quarterOne', 'quarterTwo', 'quarterThree', 'quarterFour']
    const quarters = (rows: readonly DividedBill[], ending = '') =>
      names.map((name, at) => [name + ending, total(rows.filter((row) => quarterOf(dueOf(row)) === at + 1))])
    const year = taxes(billYear)
    return {
      ...Object.fromEntries([...quarters(year), ...quarters(taxes(billYear - 1), 'Last')]),
      dataList: groupByQuarter(year, dueOf).flatMap(({ name, rows, months }) => [
        ...months.map(({ month, rows }) => line(`${Number(month.slice(5))}月`, rows)),
        line(name, rows),
      ]),
    }
  }

serveTo((w) => worksIn(w, '发票') || seesMoney(w), newfunctionApi, {
  taxStatistics: report('paid'),
  taxStatisticsBill: report('unpaid'),
})
