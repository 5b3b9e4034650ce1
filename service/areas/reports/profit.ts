/*
 * Works out what companies earned, spent and kept, and shows it by subject, month, building or
 * company. Each view starts from the flows of `earningsFor` and divides them afterwards, so for
 * the same period and company the views add up to the same surplus. `namedTotals` gives the three
 * amounts the field names that a page expects. Nothing is stored here; the figures are computed
 * anew for each request.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { quarterNames } from '../../../src/records/quarters'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, round, sum } from '../../../src/utils/money'
import { inUse, isGiven } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { ownCompanies } from '../../model/companies'
import { amountForRooms, type Flow } from '../../model/flows'
import { seesMoney } from '../../model/people'
import { monthsOfYear, period } from '../../model/period'
import { builtInSubject, subjectPath } from '../../model/subjects'
import { allRoomsOn, totalArea } from '../../model/rooms'
import { earningsFor, earningsId, flowTotals, percent, subjectTotals, total, yearOf } from './ledger'

type Query = Record<string, any>

/** The companies' first day, and the number and area of their rooms at the end of a day. */
function companySize(w: World, { fkCompanyId }: Query, day: string) {
  // A company asked for by id counts without the `inUse` test, which applies only to the whole
  // list.
  const companies = isGiven(fkCompanyId) ? [w.need('RentCompany', fkCompanyId)] : ownCompanies(w).filter(inUse)
  const rooms = allRoomsOn(w, day, { fkCompanyId })
  // `createTime` begins with year, month and day, so sorting as text puts the earliest first.
  // Without companies the date is empty.
  const startDate = companies.map(({ createTime }) => createTime.slice(0, 10)).sort()[0] ?? ''
  return { startDate, houseNum: rooms.length, houseSize: totalArea(rooms) }
}

/**
 * `rows` must already be of the given side, since it is not checked here. `oneFeeId` holds the
 * side besides the subject, so that `getDetailStaticFeeItemByCompany` can find the same flows
 * again.
 */
const itemWithSubjects = (side: 1 | 2, rows: Flow[], w: World) => ({
  showItemName: side === 1 ? '收入' : '支出',
  showItemVal: total(rows),
  showItemChild: subjectTotals(w, rows, 1).map(({ id, name, amount }) => ({
    oneFeeId: earningsId(side, id),
    oneFeeName: name,
    oneAmounts: amount,
  })),
})

/** Income, expenses and surplus of flows, with the field `names` of a page. */
const namedTotals = (rows: readonly Flow[], names: [string, string, string]) => {
  // With the names `in`, `out` and `surplus` this gives an object of just these fields. The names
  // are computed, so the compiler does not know them, hence the cast in `profitByBuilding`.
  const { received, paid, left } = flowTotals(rows)
  return { [names[0]]: received, [names[1]]: paid, [names[2]]: left }
}

/** The flows divided over buildings; those without rooms are separate. */
function profitByBuilding(w: World, flows: Flow[]) {
  const buildingOf = (room: string) => w.get('RentHousing', room)?.fkBuildingId ?? ''
  // A flow becomes one part for each building it touches, with that building's share of the
  // amount. With two rooms in A and one in B there are two parts, and A's covers both its rooms.
  // Without the `Set`, A would appear twice and its share would count double.
  const parts = flows.flatMap((flow) => {
    const { rooms } = flow.bill
    if (!rooms.length) return { ...flow, building: '' }
    return [...new Set(rooms.map(buildingOf))].map((building) => ({
      ...flow,
      building,
      amount: amountForRooms(flow.amount, rooms, (room) => buildingOf(room) === building),
    }))
  })
  // The empty building gathers flows without rooms as well as rooms without a building, and goes
  // out under the id `none`.
  const found = groupBy(parts, ({ building }) => building).map((rows) => ({
    id: rows[0]!.building || 'none',
    buildName: w.get('RentBuilding', rows[0]!.building)?.name ?? '未关联楼盘',
    ...namedTotals(rows, ['in', 'out', 'surplus']),
  })) as { id: string; buildName: string; in: number; out: number; surplus: number }[]
  return found.sort((a, b) => b.surplus - a.surplus)
}

/** Adds the shares of all that was earned. A loss has none. */
function withRates<Row extends { surplus: number }>(rows: Row[]) {
  // With surpluses of 300, 100 and -50 the whole is 400, not 350: the shares are 300 and 100 of
  // 400, and the loss gets 0 of 400.
  const earned = (row: Row) => Math.max(0, row.surplus)
  const whole = sum(rows.map(earned))
  return rows.map((row) => ({ ...row, rate: percent(earned(row), whole) }))
}

/**
 * The flows stay in `rows`, so the view by building can divide them further without another query.
 * A company without flows in the period does not appear.
 */
const profitByCompany = (w: World, query: Query) =>
  groupBy(earningsFor(w, query), ({ bill }) => bill.companyId).map((rows) => ({
    companyName: w.get('RentCompany', rows[0]!.bill.companyId)?.name as string,
    surplus: flowTotals(rows).left,
    rows,
  }))

/**
 * The whole path is searched, so taxes booked on a subject below the built-in one count too.
 */
const taxesIn = (w: World, rows: readonly Flow[]) => {
  const { id } = builtInSubject(w, '税费')
  return total(rows.filter(({ bill }) => subjectPath(w, bill.feeItemId).some((subject) => subject.id === id)))
}

serveTo(seesMoney, leaseBaseApi, {
  /** A company's profit in a period, by subject, with the tax as a percentage of the income. */
  getPageStaticFeeItemByHolder(query, w) {
    const rows = earningsFor(w, query)
    // Without a period the size of the company is that of today.
    const [, lastDay = w.today] = period(w.today, query) ?? []
    const { received: inTotal, paid: outTotal, left: surplusTotal } = flowTotals(rows)
    const [income, expense] = [1, 2].map((side) => rows.filter(({ direction }) => direction === side))
    const rate = Number(query.taxRate || 0)
    // With an income of 10000, a rate of 5, a surplus of 3000 and 200 of taxes paid, the tax is
    // 500 and the last line shows 3000 + 200 - 500 = 2700. Without a rate nothing is added back,
    // and that line equals the surplus.
    const tax = round((inTotal * rate) / 100)
    // paid taxes are already among the costs, and the computed tax replaces them
    const paidTaxes = rate ? taxesIn(w, expense!) : 0
    const showList = [
      itemWithSubjects(1, income!, w),
      itemWithSubjects(2, expense!, w),
      { showItemName: '盈余', showItemVal: surplusTotal },
      { showItemName: `税金（收入的${rate}%）`, showItemVal: tax },
      ...(paidTaxes ? [{ showItemName: '加回：已付税费（支出中已扣除）', showItemVal: paidTaxes }] : []),
      { showItemName: '税后盈余', showItemVal: minus(sum([surplusTotal, paidTaxes]), tax) },
    ]
    // Without flows the page gets an empty list instead of lines of zeros.
    return { ...companySize(w, query, lastDay), inTotal, outTotal, surplusTotal, showList: rows.length ? showList : [] }
  },
  /** the profit of a year by month */
  getPageStaticInOutByHolder({ fkCompanyId, ...query }, w) {
    // The year is fetched once and then split by the beginning of each date, so months, quarters
    // and the year rest on the same flows.
    const year = earningsFor(w, { yearMonth: yearOf(w, query), fkCompanyId })
    const sums: [string, string, string] = ['amountIn', 'amountOut', 'amountSurplus']
    const months = monthsOfYear(yearOf(w, query)).map((month) => year.filter(({ date }) => date.startsWith(month)))
    const dataList = quarterNames.map((name, quarter) => {
      // The second quarter, at index 1, takes the months 3 to 5 of the array, whose labels are 4月
      // to 6月.
      const own = months.slice(quarter * 3, quarter * 3 + 3)
      const lines = own.map((rows, index) => ({
        yearMonthDesc: `${quarter * 3 + index + 1}月`,
        yearMonthVal: monthsOfYear(yearOf(w, query))[quarter * 3 + index],
        ...namedTotals(rows, ['amountTwoIn', 'amountTwoOut', 'amountTwoSurplus']),
      }))
      return { name, ...namedTotals(own.flat(), sums), dataList: lines }
    })
    return { ...companySize(w, { fkCompanyId }, `${yearOf(w, query)}-12-31`), ...namedTotals(year, sums), dataList }
  },
  getPageStaticInOutByHolderByAll: (query, w) => ({
    data: profitByCompany(w, query).map(({ companyName, surplus }) => ({
      fkCompanyName: companyName,
      amountSurplus: surplus,
    })),
  }),
  getMonthStaticFeeItemByBuild: (query, w) => profitByBuilding(w, earningsFor(w, query)),
  // Shares are taken on two levels: a company's among all companies, a building's among those of
  // its own company.
  getMonthStaticFeeItemByBuildByAll: (query, w) =>
    withRates(profitByCompany(w, query)).map(({ companyName, rate, rows }) => ({
      companyName,
      rate,
      buildList: withRates(profitByBuilding(w, rows)),
    })),
})
