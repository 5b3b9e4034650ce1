/*
 * Adds up wages by year, quarter, month and company for members with access to wages. `getWageAll`
 * and `getWageAllQUX` take the bills of a year from `wages` and split them by due date; the other
 * two reduce payments or unpaid bills to company, date and amount for `monthTotals`. A wage bill
 * is due at the end of its sheet's month, so grouping by `due` means grouping by the month in
 * which the wages were earned, not paid.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { serve } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { billTotals, dividedBills, type DividedBill } from '../../model/dividedBills'
import { flows } from '../../model/flows'
import { groupByQuarter } from '../../model/period'
import { asWageClerk } from '../../model/wageRights'
import { wageLineKind } from './sheet'

type Query = Record<string, any>

/** The wages of a year, by the months of their sheets. */
const wages = (w: World, { fkCompanyId, fkPersonId: objPersonId, yearMonthVal: billYear }: Query) =>
  dividedBills(asWageClerk(w), { fkCompanyId, objPersonId, billYear }, [wageLineKind])

/**
 * Year, quarter and month figures all come from this function over the same rows, so the parts add
 * up to the whole.
 */
const wageTotalFields = (rows: readonly DividedBill[]) => {
  const { due: totalMoney, paid: money, unpaid: notSentMoney } = billTotals(rows)
  return { totalMoney, money, notSentMoney }
}

/** Totals by company and month for which wages were earned. */
const monthTotals = (w: World, rows: readonly { companyId: string; date: string; amount: number }[]) =>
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
      ...wageTotalFields(year),
      list: groupByQuarter(year, ({ bill }) => bill.due).map(({ name: quarter, rows, months }) => ({
        quarter,
        ...wageTotalFields(rows),
        list: months.map(({ month, rows }) => ({ yearMonth: `${Number(month.slice(5))}月`, ...wageTotalFields(rows) })),
      })),
    }
  },
  getWageAllQUX(query, w) {
    const year = wages(w, query)
    // A bill due on 2024-03-31 gives "03", thus 3.
    const monthOf = ({ bill }: DividedBill) => Number(bill.due.slice(5, 7))
    // The result has twelve entries in calendar order, even for months without wages. March is at
    // index 2, hence the 1 added to the index.
    return Array.from({ length: 12 }, (_, index) => wageTotalFields(year.filter((row) => monthOf(row) === index + 1)))
  },
  /** wages paid this year, including those for months of last year */
  getWageGroupByTimeyesFinal: ({ fkCompanyId }, w) =>
    monthTotals(
      w,
      flows(asWageClerk(w), { fkCompanyId, billYear: w.today.slice(0, 4) })
        .filter(({ bill }) => bill.kind === wageLineKind)
        .map(({ bill, amount }) => ({ companyId: bill.companyId, date: bill.due, amount })),
    ),
  /** unpaid wages up to this month */
  getWageGroupByTimeNotFinal: ({ fkCompanyId }, w) =>
    monthTotals(
      w,
      dividedBills(asWageClerk(w), { fkCompanyId }, [wageLineKind])
        .filter(({ bill, unpaid }) => unpaid && bill.due.slice(0, 7) <= w.today.slice(0, 7))
        .map(({ bill, unpaid: amount }) => ({ companyId: bill.companyId, date: bill.due, amount })),
    ),
})
