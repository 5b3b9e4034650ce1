/*
 * Serves the decoration reports: totals, charts, a ranking of payees, costs by month and a yearly
 * overview by building. Each handler gets its rows from `decorationCosts` with the filters of the
 * request, groups them where needed and adds them up with `billTotals`. As the reports share this
 * source, their sums agree for the same filters, provided that no grouping loses or repeats a
 * cost. Groups are passed on as a name with its rows, so that a group can be divided again, as the
 * yearly overview does.
 */
import { appApi } from '../../../src/api/appApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { groupBy } from '../../../src/utils/groupBy'
import { decimal, round, sum } from '../../../src/utils/money'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { decorationCosts } from '../../model/decorationCosts'
import { billTotals, groupByRoom, type DividedBill } from '../../model/dividedBills'
import { seesMoney } from '../../model/people'
import { shortName } from '../../model/rooms'
import { subjectPath } from '../../model/subjects'

type Query = Record<string, any>
interface BillGroup {
  name: string
  rows: DividedBill[]
}

/**
 * The name itself is the key, so two companies or projects of the same name share one group, and
 * those without a record are gathered under the fallback name.
 */
const groupByName = (rows: readonly DividedBill[], nameOf: (row: DividedBill) => string): BillGroup[] =>
  groupBy(rows, nameOf).map((rows) => ({ name: nameOf(rows[0]!), rows }))

/** Groups costs by room or building. Those without a room come last, so that the total is complete. */
function groupByPlace(
  rows: readonly DividedBill[],
  keyOf: (room: string) => string,
  nameOf: (key: string) => string,
): BillGroup[] {
  // These have no room to derive a key from, so they are collected separately. Without them the
  // groups would add up to less than the total.
  const roomless = rows.filter(({ bill }) => !bill.rooms.length)
  return [
    ...groupByRoom(rows, keyOf).map(({ key, rows }) => ({ name: nameOf(key), rows })),
    ...(roomless.length ? [{ name: '未关联房源', rows: roomless }] : []),
  ]
}
/**
 * A cost whose room or building has no record still counts, under 其他楼盘.
 */
const costsByBuilding = (w: World, rows: readonly DividedBill[]) =>
  groupByPlace(
    rows,
    (room) => w.get('RentHousing', room)?.fkBuildingId ?? '',
    (building) => w.get('RentBuilding', building)?.name ?? '其他楼盘',
  )
const costsByRoom = (w: World, rows: readonly DividedBill[]) =>
  groupByPlace(
    rows,
    (room) => room,
    (room) => {
      // The room may have no record, but its cost has to stay in the sum.
      const found = w.get('RentHousing', room)
      return found ? shortName(w, found) : '其他房源'
    },
  )
/**
 * Grouped by id, so payees who share a name keep separate rows, unlike in `groupByName`.
 */
const costsByPayee = (rows: readonly DividedBill[]) =>
  groupBy(rows, ({ bill }) => bill.person.id).map((rows) => ({ name: rows[0]!.bill.person.name, rows }))

/** Groups the costs for a chart, by the code of its tab. */
function chartGroups(w: World, { groupType, ...query }: Query): BillGroup[] {
  // `groupType` is taken out of the query first, so it doesn't reach the filters of the costs.
  const rows = decorationCosts(w, query)
  // 3 groups by building and 2 by project. Any other code, or none, groups by company.
  if (Number(groupType) === 3) return costsByBuilding(w, rows)
  if (Number(groupType) === 2)
    return groupByName(rows, ({ bill }) => w.get('RentProject', bill.doc.fkProjectId)?.name ?? '未关联项目')
  return groupByName(rows, ({ bill }) => w.get('RentCompany', bill.companyId)?.name ?? '其他公司')
}

/** Subjects that aren't part of the basic decoration. */
const extraSubjects = ['家具家电', '日常维修']
/**
 * Looks at the whole path, so a subject anywhere below 家具家电 or 日常维修 is left out as well.
 */
const isBasic = (w: World, { bill }: DividedBill) =>
  !subjectPath(w, bill.feeItemId).some(({ name }) => extraSubjects.includes(name))

/** The cost per square metre of the decorated rooms. */
function unitPrice(w: World, rows: readonly DividedBill[]) {
  // Costs without a room are left out, since there is no area to divide them by.
  const ofRooms = rows.filter(({ bill }) => bill.rooms.length)
  // A room with several bills counts its area once: bills of 6000 and 4000 for the same 50 square
  // metres give 10000 / 50 = 200, not 100.
  const decorated = new Set(ofRooms.flatMap(({ bill }) => bill.rooms))
  const size = decimal(sum([...decorated].map((room) => w.get('RentHousing', room)?.houseSize)))
  // Without a known area the price is 0, which avoids a division by zero.
  return size.gt(0) ? round(decimal(billTotals(ofRooms).due).div(size).toFixed(4)) : 0
}

serveTo(seesMoney, appApi, {
  costAnalysis(query, w) {
    const rows = decorationCosts(w, query)
    const { due, paid, unpaid } = billTotals(rows)
    return {
      totalApplyAmount: due,
      totalFinanceAmount: paid,
      totalNotFinanceAmount: unpaid,
      totalBaseUnitPrice: unitPrice(
        w,
        rows.filter((row) => isBasic(w, row)),
      ),
      totalUnitPrice: unitPrice(w, rows),
    }
  },
  fanChart: (query, w) =>
    chartGroups(w, query).map(({ name, rows }) => ({ groupFeild: name, staticAmountVal: billTotals(rows).due })),
  // The unpaid amount is returned as `financeAmount`, a field that holds the paid amount in the
  // ranking. Groups with nothing left to pay are dropped, which leaves the sum as it is.
  notPayFanChart: (query, w) =>
    chartGroups(w, query)
      .map(({ name, rows }) => ({ groupFeild: name, financeAmount: billTotals(rows).unpaid }))
      .filter(({ financeAmount }) => financeAmount),
  // Ranks payees by what they were paid, the highest first, without those who were paid nothing
  // yet.
  novationByObjRanking: (query, w) =>
    costsByPayee(decorationCosts(w, query))
      .map(({ name, rows }) => ({ groupFeild: name, financeAmount: billTotals(rows).paid }))
      .filter(({ financeAmount }) => financeAmount)
      .sort((a, b) => b.financeAmount - a.financeAmount),
  /** All costs so far by month, whose sum is the total above the bills. */
  accumulate: (query, w) =>
    groupByName(decorationCosts(w, query), ({ bill }) => bill.due.slice(0, 7))
      .sort((a, b) => a.name.localeCompare(b.name))
      .map(({ name, rows }) => {
        // The rows share the first seven characters of their due date, so one due on 2026-03-15
        // counts in 2026-03. Names of this form sort by time as plain text.
        const { due, paid, unpaid } = billTotals(rows)
        return { groupFeild: name, applyAmount: due, financeAmount: paid, staticAmountVal: unpaid }
      }),
})

/**
 * The `queryType` that lists the rooms of a building. With other values its payees are listed.
 */
const perRoom = 20

serveTo(seesMoney, workOvertimeApi, {
  /** The costs of a year by building, and the totals of that year and the four before. */
  getNovationBillAll({ yearMonth, fkBuildId, queryType, ...query }, w) {
    // The request calls the building `fkBuildId`, while the costs are filtered by `fkBuildingId`.
    const ofYear = (billYear: number) => decorationCosts(w, { ...query, billYear, fkBuildingId: fkBuildId })
    // Counts down to 0 so that the years ascend: 2026 gives 2022 to 2026.
    const years = [4, 3, 2, 1, 0].map((ago) => {
      // Despite its name, `yearMonth` has to be a plain year here. Text such as 2026-05 would
      // become NaN.
      const year = Number(yearMonth) - ago
      const { due, paid, unpaid } = billTotals(ofYear(year))
      return { year, yearTotal: due, yearPayTotal: paid, yearNotPayTotal: unpaid }
    })
    const list = costsByBuilding(w, ofYear(Number(yearMonth))).map(({ name, rows }) => {
      const { due, unpaid } = billTotals(rows)
      // Divides the rows of this one building again, not those of the year, so the details add up
      // to its total. In the group without a room, the division by room gives a single row, 未关联房源.
      const detailList = (Number(queryType) === perRoom ? costsByRoom(w, rows) : costsByPayee(rows)).map(
        ({ name, rows }) => {
          const { due, unpaid } = billTotals(rows)
          return { name, amount: due, totalObjNotPay: unpaid }
        },
      )
      return { buildName: name, totalAmount: due, totalAmountNotPay: unpaid, detailList }
    })
    // If none of the five years has costs, the list of years is empty instead of five rows of
    // zeros.
    return {
      retListOne: years.some(({ yearTotal }) => yearTotal) ? years : [],
      retListThree: list.map(({ buildName, totalAmount }) => ({ build: buildName, amount: totalAmount })),
      retListfour: list,
    }
  },
})
