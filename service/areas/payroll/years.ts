/*
 * Answers one request: the paid wages of a year, for one person or for everybody, with figures of
 * earlier years to compare. `monthlyWage` reduces each line to its net, gross, insurance and tax
 * amounts, and `myWage` then selects these by month and sums them. The list `paid` isn't limited
 * to the year asked for, because `fiveYearWage` goes back four years.
 */
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { incomeTax, insuranceItems, wageSides, type WageFeeItem, type WageYear } from '../../../src/records/wage'
import { groupBy } from '../../../src/utils/groupBy'
import { round, sum } from '../../../src/utils/money'
import { isGiven } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { monthsOfYear } from '../../model/period'
import { subjectOf } from '../../model/subjects'
import { seesAllWages } from '../../model/wageRights'
import { wageSheetOf, wageLineTotals, wageLineKind } from './sheet'

/**
 * The `switchType` for which the charts and the average show gross wages. With another value, or
 * none, they show net wages.
 */
const beforeTax = 20

/** The original name of a built-in item. */
const itemKey = (w: World, { fkFeeItemId }: WageFeeItem) => subjectOf(w, fkFeeItemId)?.key

/** A month's wages before and after deductions. */
function monthlyWage(w: World, line: Doc) {
  const { yearMonthVal: month, fkCompanyId } = wageSheetOf(w, line)
  const { deductions } = wageSides(line.empFeeList)
  const deducted = (fits: (key: string) => boolean) =>
    sum(deductions.filter((item) => fits(itemKey(w, item))).map(({ amount }) => amount))
  // Not raised to 0 as in `netWage`, because `gross` is found by adding the deductions back. With
  // a net of -200 and deductions of 1200, gross is 1000; starting from 0 it would be 1200.
  const net = wageLineTotals(line).amountEmpReal
  return {
    line,
    month,
    fkCompanyId,
    net,
    gross: sum([net, deducted(() => true)]),
    insured: deducted((key) => insuranceItems.includes(key)),
    taxed: deducted((key) => key === incomeTax),
  }
}
type MonthlyWage = ReturnType<typeof monthlyWage>

serve(workOvertimeApi, {
  /** The paid wages of a year: the user's own, or anybody's for members who may see all. */
  myWage({ yearMonth, switchType, fkCompanyId, objPersonId }, w): WageYear {
    const seesOthers = seesAllWages(w)
    const person = isGiven(objPersonId) ? String(objPersonId) : w.member?.id
    // This also refuses "all" to members who may see only their own wages, since it isn't their
    // id.
    if (!seesOthers && person !== w.member?.id) refuse('只能查看本人的工资')
    // One payment is enough for a line to count, and it then counts with its full amounts, not
    // with the part that was paid.
    const paid = (person === 'all' ? w.all(wageLineKind) : w.by(wageLineKind, 'objPersonId', person))
      .filter(({ id }) => amounts(w, billOf(w, id)).paid)
      .map((line) => monthlyWage(w, line))
      .filter((one) => !isGiven(fkCompanyId) || one.fkCompanyId === String(fkCompanyId))

    const year = Number(yearMonth)
    const value = Number(switchType) === beforeTax ? ({ gross }: MonthlyWage) => gross : ({ net }: MonthlyWage) => net
    // Works for a year and for a month alike, since months begin with their year.
    const during = (period: string) => paid.filter(({ month }) => month.startsWith(period))
    const total = (some: MonthlyWage[], of = value) => sum(some.map(of))
    const monthly = (of: number) => monthsOfYear(of).map((month) => total(during(month)))
    // `during` returns a new array, so sorting it in place leaves `paid` as it was.
    const current = during(String(year)).sort((a, b) => b.month.localeCompare(a.month))
    // The average is per month with wages, not per twelfth of a year: 24000 in three months gives
    // 8000. Two lines in the same month form one group.
    const groups = groupBy(current, ({ month }) => month)
    return {
      comMoney: total(current, ({ gross }) => gross),
      realMoney: total(current, ({ net }) => net),
      avgMoney: groups.length ? round(total(current) / groups.length) : 0,
      wxyjMoney: total(current, ({ insured }) => insured),
      gsMoney: total(current, ({ taxed }) => taxed),
      thisYearWage: monthly(year),
      lastYearWage: monthly(year - 1),
      fiveYearWage: [4, 3, 2, 1, 0].map((ago) => total(during(String(year - ago)))),
      dataList: groups.map((some) => ({
        time: some[0]!.month,
        data: some.map(({ line: { objPersonName, fkWageBillId }, net }) => ({
          objPersonName,
          fkWageBillId,
          amountEmpReal: net,
        })),
      })),
      othersFlag: seesOthers ? 1 : 0,
    }
  },
})
