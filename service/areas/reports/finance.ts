/*
 * Answers the requests of the finance pages with totals, daily averages, courses over time,
 * largest flows and shares by subject. Most figures start from `reportFlows`, which turns a query
 * into flows or earnings of the year or month in `yearMonth`; the helpers then split these by
 * date, sum them or cut them to the largest. The subject statistics at the end take their flows
 * straight from `flowsFor`, for any period. Nothing is kept between requests, and `seesMoney`
 * guards both groups of handlers.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { billTypes } from '../../../src/records/billPlan'
import { quarterNames } from '../../../src/records/quarters'
import { monthEnd } from '../../../src/records/term'
import { minus, round, sum } from '../../../src/utils/money'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import type { Flow } from '../../model/flows'
import { seesMoney } from '../../model/people'
import { monthsOfYear, period } from '../../model/period'
import {
  earningsFor,
  flowRow,
  flowsFor,
  flowTotals,
  percent,
  previousPeriod,
  reportDays,
  subjectTotals,
  total,
} from './ledger'

type Query = Record<string, any>
const surplus = 3
/**
 * A year such as 2026 has four characters and a month such as 2026-05 has seven. The conversion
 * matters because `previousQuery` yields a year as a number.
 */
const isYearly = ({ yearMonth }: Query) => String(yearMonth).length === 4

/** The flows of the finance report, of a year or a month: income, expenses, or both for the surplus. */
export function reportFlows(w: World, { tagType, type, ...query }: Query) {
  const select = Number(tagType) === 20 ? earningsFor : flowsFor
  // The surplus needs both directions, so it must not pass its own type on as a filter.
  return select(w, { ...query, inOutType: Number(type) === surplus ? '' : type })
}

/**
 * With 500 received and 200 paid the surplus is 300, where a plain total would give 700.
 */
const amountOf = (rows: Flow[], { type }: Query) => (Number(type) === surplus ? flowTotals(rows).left : total(rows))

/** The flows by month of a year, or by day of a month up to today or the latest flow. */
function flowsByDate(w: World, query: Query) {
  const rows = reportFlows(w, query)
  // Dates in this form sort as text in order of time. A flow booked ahead of today extends the
  // list, so that it isn't lost from the course.
  const until = [w.today, ...rows.map(({ date }) => date)].sort().at(-1)!
  const days = Array.from({ length: 31 }, (_, day) => `${query.yearMonth}-${String(day + 1).padStart(2, '0')}`)
  const last = monthEnd(query.yearMonth)
  // The 31 candidate days are cut at the month's end, which drops 30 February, and at `until`. If
  // today is 10 May and the latest flow is of 12 May, twelve days remain.
  const parts = isYearly(query) ? monthsOfYear(query.yearMonth) : days.filter((day) => day <= last && day <= until)
  return parts.map((part) => ({ part, rows: rows.filter(({ date }) => date.startsWith(part)) }))
}

/**
 * 2026 becomes 2025, and 2026-01 becomes 2025-12. All other filters stay, so both courses are
 * comparable.
 */
const previousQuery = ({ yearMonth, ...query }: Query) => ({
  ...query,
  yearMonth: isYearly({ yearMonth }) ? yearMonth - 1 : dayjs(`${yearMonth}-01`).subtract(1, 'month').format('YYYY-MM'),
})

/** The total, its daily average, and its course in this period and the one before. */
function financeOverview(w: World, query: Query) {
  const [first, last] = reportDays(w, query)
  const until = last < w.today ? last : w.today
  // Both ends count: from 1 May to 10 May the difference is 9, so the average is over 10 days. The
  // minimum of 1 keeps the divisor positive for a period that begins after today.
  const days = Math.max(1, dayjs(until).diff(first, 'day') + 1)
  const totalMoney = amountOf(reportFlows(w, query), query)
  return {
    totalMoney,
    averageMoney: round(totalMoney / days),
    thisYearListRet: flowsByDate(w, query).map(({ rows }) => amountOf(rows, query)),
    lastYearListRet: flowsByDate(w, previousQuery(query)).map(({ rows }) => amountOf(rows, query)),
  }
}

/**
 * Sorts into a new array, so the caller's rows keep their order.
 */
export const sortByAmount = (rows: Flow[]) => rows.toSorted((a, b) => b.amount - a.amount)
const largestRows = (w: World, rows: Flow[]) =>
  sortByAmount(rows)
    .slice(0, 20)
    .map((flow) => flowRow(w, flow))

/** The largest rents that tenants paid, or that owners got. */
const largestRents = (kind: string) => (query: Query, w: World) =>
  largestRows(
    w,
    reportFlows(w, query).filter(({ bill }) => bill.kind === kind && bill.doc.type === billTypes.rent),
  )

function surplusRow(time: string, rows: Flow[]) {
  const { received: inMoney, paid: outMoney, left: surplusMoney } = flowTotals(rows)
  return { time, inMoney, outMoney, surplusMoney }
}

serveTo(seesMoney, leaseBaseApi, {
  financeReportForms: (query, w) => ({ ...financeOverview(w, query), detail: largestRows(w, reportFlows(w, query)) }),
  financeReportFormsSurplus(query, w) {
    const parts = flowsByDate(w, query)
    const surplusList = parts.flatMap(({ part, rows }, index) => {
      if (!isYearly(query)) return surplusRow(part.slice(5), rows)
      // At March, index 2, this gathers the rows of January to March, and the quarter's row
      // follows that month under the first name. In other months the result isn't used.
      const quarter = parts.slice(index - 2, index + 1).flatMap((month) => month.rows)
      return [
        surplusRow(`${index + 1}月`, rows),
        ...(index % 3 === 2 ? [surplusRow(quarterNames[(index - 2) / 3]!, quarter)] : []),
      ]
    })
    return { ...financeOverview(w, query), surplusList }
  },
  financeItemGroupByYear(query, w) {
    // Level 1 is the widest group of subjects, and level 2 the one below it.
    const subjects = subjectTotals(w, reportFlows(w, query), Number(query.groupType) === 20 ? 2 : 1)
    const all = sum(subjects.map(({ amount }) => amount))
    return subjects.map(({ id, name, amount }) => ({ id, name, amount, percent: percent(amount, all) }))
  },
})
serveTo(seesMoney, appApi, {
  flowDetailGroupByObj: largestRents('RentAgreementBill'),
  flowOwnerGroutByObj: largestRents('RentContractBill'),
  /** Subjects of a period, each with its share and how it has changed since the period before. */
  statisticsFlowin({ fkCompanyId, inOutType, itemLevel, ...query }, w) {
    const totalsIn = ([startTime, endTime]: readonly string[]) =>
      subjectTotals(w, flowsFor(w, { startTime, endTime, fkCompanyId, inOutType }), Number(itemLevel))
    const days = period(w.today, query)
    // If there is no earlier period, these totals also stand in for the past, so each subject
    // shows a change of 0.
    const now = totalsIn(days ?? [])
    // a period without a beginning or an end has none before it to compare with
    const past = days?.[0] && days[1] < '9999' ? totalsIn(previousPeriod(days)) : now
    const all = sum(now.map(({ amount }) => amount))
    return {
      List: now.map(({ id, name: oneFeeName, count, amount }) => ({
        oneFeeName,
        oneAmounts: amount,
        rate: percent(amount, all),
        count,
        Dvalue: minus(amount, past.find((subject) => subject.id === id)?.amount),
      })),
    }
  },
})
