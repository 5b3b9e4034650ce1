import dayjs from 'dayjs'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, round, sum } from '../../../src/utils/money'
import { given, inUse, page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { balance } from '../../model/balance'
import { share, type Flow } from '../../model/flows'
import { within } from '../../model/period'
import { areaOf, selectRooms } from '../../model/rooms'
import { behind } from './lists'
import { balanceOf, bySubject, daysOf, flowsFor, monthsOf, operating, percent, quarters, total, yearOf } from './ledger'
import { storeSheet } from './spreadsheet'

type Query = Record<string, any>

const accounts = (w: World, { fkCompanyId }: Query) =>
  given(fkCompanyId) ? w.by('RentAccount', 'fkCompanyId', fkCompanyId) : w.all('RentAccount')

/** What transfers between accounts have brought to a company, or have taken from it; within it that is their fee. */
function transfers(w: World, query: Query) {
  const own = accounts(w, query).map(({ id }) => id)
  const days = daysOf(w, query)
  return w
    .all('RentTransfer')
    .filter(({ status, financeTime }) => Number(status) !== 1 && within(financeTime, days))
    .map((transfer) => {
      const came = own.includes(transfer.toFkAccountId) ? transfer.amount : 0
      const went = own.includes(transfer.fromFkAccountId) ? transfer.transferAmount : 0
      return { transfer, amount: minus(came, went) }
    })
    .filter(({ amount }) => amount)
}
const transferred = { 1: 'transfer1', 2: 'transfer2' } as const

/** All money of a period by what it was for, between what the accounts held before it and after it. */
function statement(w: World, query: Query) {
  const [first, last] = daysOf(w, query)
  const before = dayjs(first).subtract(1, 'day').format('YYYY-MM-DD')
  const held = (day: string) => sum(accounts(w, query).map((account) => balance(w, account, day)))
  const flows = flowsFor(w, query)
  const moved = transfers(w, query)
  const side = (direction: 1 | 2) => {
    const rows = flows.filter((flow) => flow.direction === direction)
    const amount = sum(moved.map((one) => Math.max(0, direction === 1 ? one.amount : -one.amount)))
    return [...bySubject(w, rows, 2), ...(amount ? [{ id: transferred[direction], name: '账户划转', amount }] : [])]
  }
  const [inFeeList, outFeeList] = [side(1), side(2)]
  return {
    lastMonthAmount: held(before),
    inFeeList,
    totalInAmount: total(inFeeList),
    outFeeList,
    totalOutAmount: total(outFeeList),
    thisMonthAmount: held(last),
  }
}

/** When a company began, and what it runs. */
function business(w: World, query: Query) {
  const companies = given(query.fkCompanyId)
    ? [w.need('RentCompany', query.fkCompanyId)]
    : w.all('RentCompany').filter((company) => Number(company.type) === 1 && inUse(company))
  const rooms = selectRooms(w, { type: 2, fkCompanyId: query.fkCompanyId })
  const startDate = companies.map(({ createTime }) => createTime.slice(0, 10)).sort()[0] ?? ''
  return { startDate, houseNum: rooms.length, houseSize: areaOf(rooms) }
}

const earned = (w: World, query: Query) => flowsFor(w, query).filter(operating)

const item = (showItemName: string, rows: Flow[], w: World) => ({
  showItemName,
  showItemVal: total(rows),
  showItemChild: bySubject(w, rows, 1).map(({ id, name, amount }) => ({
    ...{ oneFeeId: id, oneFeeName: name, oneAmounts: amount },
  })),
})

serve(newfunctionApi, {
  getFlowByTypeTwoThree: (query, w) => statement(w, query),
  getFlowByTypeTwoThreeExcel(query, w) {
    const { lastMonthAmount, inFeeList, totalInAmount, outFeeList, totalOutAmount, thisMonthAmount } = statement(
      w,
      query,
    )
    const items = (list: typeof inFeeList) => list.map(({ name, amount }) => [name, amount])
    return storeSheet(w, '股东利润', [
      ...[['期初余额', lastMonthAmount], ['收入项目', '金额'], ...items(inFeeList), ['收入合计', totalInAmount]],
      ...[['支出项目', '金额'], ...items(outFeeList), ['支出合计', totalOutAmount], ['期末余额', thisMonthAmount]],
    ])
  },
  /** the money behind an item of the statement; transfers are no flows, and open nothing */
  financeByItemDetailGroup(query, w) {
    const direction = ([1, 2] as const).find((side) => transferred[side] === query.feeId)
    if (!direction) return behind(query, w)
    const found = transfers(w, query).filter(({ amount }) => amount > 0 === (direction === 1))
    return page(found, query, ({ transfer, amount }) => ({
      ...{ flowId: transfer.id, type: direction, money: Math.abs(amount), feeName: '账户划转' },
      ...{ personName: transfer.memo, createName: transfer.createName, cashDate: transfer.financeTime },
      fkCompanyName: w.get('RentCompany', transfer.fkCompanyId)?.name,
    }))
  },
})

/** An amount on a side that flows know; `names` are what a page calls the three. */
const named = (rows: readonly Flow[], names: [string, string, string]) => {
  const { received, paid, left } = balanceOf(rows)
  return { [names[0]]: received, [names[1]]: paid, [names[2]]: left }
}

/** The parts of a company's flows that fell to its buildings; what has no room stands apart. */
function byBuilding(w: World, flows: Flow[]) {
  const buildingOf = (room: string) => w.get('RentHousing', room)?.fkBuildingId ?? ''
  const parts = flows.flatMap((flow) => {
    const { rooms } = flow.bill
    if (!rooms.length) return { ...flow, building: '' }
    return [...new Set(rooms.map(buildingOf))].map((building) => ({
      ...flow,
      building,
      amount: share(flow.amount, rooms, (room) => buildingOf(room) === building),
    }))
  })
  const found = groupBy(parts, ({ building }) => building).map((rows) => ({
    id: rows[0]!.building || 'none',
    buildName: w.get('RentBuilding', rows[0]!.building)?.name ?? '未关联楼盘',
    ...named(rows, ['in', 'out', 'surplus']),
  })) as { id: string; buildName: string; in: number; out: number; surplus: number }[]
  return found.sort((a, b) => b.surplus - a.surplus)
}

/** Shares of what was earned; what was lost takes as much room. */
function withRates<Row extends { surplus: number }>(rows: Row[]) {
  const whole = sum(rows.map(({ surplus }) => Math.abs(surplus)))
  return rows.map((row) => ({ ...row, rate: percent(Math.abs(row.surplus), whole) }))
}

const byCompany = (w: World, query: Query) =>
  groupBy(earned(w, query), ({ bill }) => bill.companyId).map((rows) => ({
    companyName: w.get('RentCompany', rows[0]!.bill.companyId)?.name as string,
    surplus: balanceOf(rows).left,
    rows,
  }))

serve(leaseBaseApi, {
  /** What a company has earned in a period, by subject, with the tax that a rate makes of its income. */
  getPageStaticFeeItemByHolder(query, w) {
    const rows = earned(w, query)
    const { received: inTotal, paid: outTotal, left: surplusTotal } = balanceOf(rows)
    const tax = round((inTotal * Number(query.taxRate || 0)) / 100)
    const [income, expense] = [1, 2].map((side) => rows.filter(({ direction }) => direction === side))
    const showList = [
      item('收入', income!, w),
      item('支出', expense!, w),
      { showItemName: '盈余', showItemVal: surplusTotal },
      { showItemName: `税金（收入的${Number(query.taxRate || 0)}%）`, showItemVal: tax },
      { showItemName: '税后盈余', showItemVal: minus(surplusTotal, tax) },
    ]
    return { ...business(w, query), inTotal, outTotal, surplusTotal, showList: rows.length ? showList : [] }
  },
  /** the same for a whole year, month by month */
  getPageStaticInOutByHolder({ fkCompanyId, ...query }, w) {
    const year = earned(w, { yearMonth: yearOf(w, query), fkCompanyId })
    const sums: [string, string, string] = ['amountIn', 'amountOut', 'amountSurplus']
    const months = monthsOf(yearOf(w, query)).map((month) => year.filter(({ date }) => date.startsWith(month)))
    const dataList = quarters.map((name, quarter) => {
      const own = months.slice(quarter * 3, quarter * 3 + 3)
      const lines = own.map((rows, index) => ({
        yearMonthDesc: `${quarter * 3 + index + 1}月`,
        yearMonthVal: monthsOf(yearOf(w, query))[quarter * 3 + index],
        ...named(rows, ['amountTwoIn', 'amountTwoOut', 'amountTwoSurplus']),
      }))
      return { name, ...named(own.flat(), sums), dataList: lines }
    })
    return { ...business(w, { fkCompanyId }), ...named(year, sums), dataList }
  },
  getPageStaticInOutByHolderByAll: (query, w) => ({
    data: byCompany(w, query).map(({ companyName, surplus }) => ({
      fkCompanyName: companyName,
      amountSurplus: surplus,
    })),
  }),
  getMonthStaticFeeItemByBuild: (query, w) => byBuilding(w, earned(w, query)),
  getMonthStaticFeeItemByBuildByAll: (query, w) =>
    withRates(byCompany(w, query)).map(({ companyName, rate, rows }) => ({
      ...{ companyName, rate, buildList: withRates(byBuilding(w, rows)) },
    })),
})
