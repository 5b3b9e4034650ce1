import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { serve } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { byQuarter, counted, totals, type Counted } from '../../model/counted'
import { flows } from '../../model/flows'
import { asWageClerk } from '../../model/wageRights'
import { lineKind } from './sheet'

type Query = Record<string, any>

/** The wages of a year, by the months of their sheets. */
const wages = (w: World, { fkCompanyId, fkPersonId: objPersonId, yearMonthVal: billYear }: Query) =>
  counted(asWageClerk(w), { fkCompanyId, objPersonId, billYear }, [lineKind])

const amounts = (rows: readonly Counted[]) => {
  const { due: totalMoney, paid: money, unpaid: notSentMoney } = totals(rows)
  return { totalMoney, money, notSentMoney }
}

/** Totals by company and month for which wages were earned. */
const byMonths = (w: World, rows: readonly { companyId: string; date: string; amount: number }[]) =>
  groupBy(
    rows.toSorted((a, b) => b.date.localeCompare(a.date)),
    ({ companyId, date }) => `${companyId} ${date.slice(0, 7)}`,
  ).map((some) => ({
    fkCompanyName: w.get('RentCompany', some[0]!.companyId)?.name,
    yearMonth: some[0]!.date.slice(0, 7),
    money: sum(some.map(({ amount }) => amount)),
  }))

serve(leaseBaseApi, {
  getWageAll(query, w) {
    const year = wages(w, query)
    return {
      yearDesc: `${query.yearMonthVal}年`,
      ...amounts(year),
      list: byQuarter(year, ({ bill }) => bill.due).map(({ name: quarter, rows, months }) => ({
        quarter,
        ...amounts(rows),
        list: months.map(({ month, rows }) => ({ yearMonth: `${Number(month.slice(5))}月`, ...amounts(rows) })),
      })),
    }
  },
  getWageAllQUX(query, w) {
    const year = wages(w, query)
    const monthOf = ({ bill }: Counted) => Number(bill.due.slice(5, 7))
    return Array.from({ length: 12 }, (_, index) => amounts(year.filter((row) => monthOf(row) === index + 1)))
  },
  /** wages paid this year, including those for months of last year */
  getWageGroupByTimeyesFinal: ({ fkCompanyId }, w) =>
    byMonths(
      w,
      flows(asWageClerk(w), { fkCompanyId, billYear: w.today.slice(0, 4) })
        .filter(({ bill }) => bill.kind === lineKind)
        .map(({ bill, amount }) => ({ companyId: bill.companyId, date: bill.due, amount })),
    ),
  /** unpaid wages up to this month */
  getWageGroupByTimeNotFinal: ({ fkCompanyId }, w) =>
    byMonths(
      w,
      counted(asWageClerk(w), { fkCompanyId }, [lineKind])
        .filter(({ bill, unpaid }) => unpaid && bill.due.slice(0, 7) <= w.today.slice(0, 7))
        .map(({ bill, unpaid: amount }) => ({ companyId: bill.companyId, date: bill.due, amount })),
    ),
})
