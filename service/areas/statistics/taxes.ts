import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { sum } from '../../../src/utils/money'
import { given } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { byQuarter, quarterOf } from '../../model/counted'
import { seesMoney, worksIn } from '../../model/people'

type Query = Record<string, any>

/** What a company declares for a month: 1 value-added tax with its surcharges, 2 income tax, 3 others. */
export const tax = 'RentTax'

const total = (taxes: readonly Doc[], type?: number) =>
  sum(taxes.filter((one) => !type || one.type === type).map(({ amount }) => amount))
const line = (month: string, taxes: readonly Doc[]) => ({
  month,
  taxOne: total(taxes, 1),
  taxTwo: total(taxes, 2),
  taxThree: total(taxes, 3),
  total: total(taxes),
})

const monthOf = ({ yearMonth }: Doc) => yearMonth as string

/** The taxes of a year by months and quarters, and the quarters beside those of the year before. */
const report =
  (paid: boolean) =>
  ({ fkCompanyId, billYear }: Query, w: World) => {
    const ofYear = (year: number) =>
      w
        .all(tax)
        .filter((one) => monthOf(one).startsWith(String(year)) && Boolean(one.payDate) === paid)
        .filter((one) => !given(fkCompanyId) || one.fkCompanyId === String(fkCompanyId))
    const year = ofYear(billYear)
    const names = ['quarterOne', 'quarterTwo', 'quarterThree', 'quarterFour']
    const quarters = (taxes: readonly Doc[], ending = '') =>
      names.map((name, index) => [name + ending, total(taxes.filter((one) => quarterOf(monthOf(one)) === index + 1))])
    return {
      ...Object.fromEntries([...quarters(year), ...quarters(ofYear(billYear - 1), 'Last')]),
      dataList: byQuarter(year, monthOf).flatMap(({ name, rows, months }) => [
        ...months.map(({ month, rows }) => line(`${Number(month.slice(5))}月`, rows)),
        line(name, rows),
      ]),
    }
  }

serveTo((w) => worksIn(w, '发票') || seesMoney(w), newfunctionApi, {
  taxStatistics: report(true),
  taxStatisticsBill: report(false),
})
