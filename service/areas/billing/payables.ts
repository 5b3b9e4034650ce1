/*
 * Serves the boards of what is owed to owners: rents and deposits by period or month, property
 * fees by contract, and two summary figures with the bills behind them. The lists start from bills
 * with their open amounts, narrow them by kind and by the user's filter, and only then group and
 * page them. A figure and its list both come from `figureBills`, so the rows add up to the total
 * shown.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { billTypes } from '../../../src/records/billPlan'
import { totalRoomSize, type ContractRoom } from '../../../src/records/contract'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { isGiven, page, rowsOnPage } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { amounts, billFilter, bills, type Bill } from '../../model/bills'
import { dividedBills, joinParts } from '../../model/dividedBills'
import { boardDues, boardFlows, dues, hasBillType, type DueBill } from '../../model/dues'
import { handlesBills } from '../../model/people'
import { roomNames } from '../../model/rooms'
import { duesByPeriod, nameWithRest, openTotal, periodRow } from './duesRows'
import { isPeriodic } from './periodic'

type Query = Record<string, any>

const { deposit, rent, property } = billTypes

/** Owners' bills in a query's period, with their open amounts. */
const ownersBills = (w: World, query: Query): DueBill[] =>
  bills(w, query, ['RentContractBill'])
    .filter(isPeriodic)
    .map((bill) => ({ ...bill, open: amounts(w, bill).open }))

/** A bill for a sheet, with the amount that isn't on another sheet. */
function payItem(w: World, bill: DueBill) {
  const { doc, masterId, person, due, open } = bill
  const contract = w.need('RentContract', masterId)
  // An owner's bill is its own payable item, so the same id goes out under three names.
  return {
    id: doc.id,
    fkContractBillPayId: doc.id,
    fkContractBillId: doc.id,
    fkContractId: contract.id,
    fkOwnerName: person.name,
    houseNames: roomNames(w, contract.housingFormList),
    billName: nameWithRest(bill),
    billMemo: doc.billMemo,
    billDate: doc.billDate,
    payDateCreate: due,
    payAmount: open,
    fkCompanyId: contract.fkCompanyId,
    fkCompanyName: w.get('RentCompany', contract.fkCompanyId)?.name,
  }
}

serveTo(handlesBills, newfunctionApi, {
  getSelListRentContractBillPayOther({ billType, timeFlag, ...query }, w) {
    // Dues are grouped before they are paged, so a page holds whole periods and `recordCount`
    // counts periods, not bills. The amount covers all pages.
    const found = duesByPeriod(boardDues(w, 2, timeFlag).filter(hasBillType(billType)).filter(billFilter(w, query)))
    const dataList = rowsOnPage(found, query).map((one) => periodRow(w, 'owner', one))
    return reply({ dataList, amount: openTotal(found.flat()) }, { recordCount: found.length })
  },
  /** The totals of rents and deposits together, whichever is listed. */
  getRentContractBillPayTotalAmont({ billType: _, timeFlag, ...query }, w) {
    // The paid total follows only the company and the keyword; the time and the other filters act
    // on the unpaid total alone.
    const { fkCompanyId, keyWord } = query
    const paid = boardFlows(w, 2, { fkCompanyId, keyWord })
    return {
      totalYS: sum(paid.map(({ amount }) => amount)),
      totalNot: openTotal(boardDues(w, 2, timeFlag).filter(billFilter(w, query))),
    }
  },
})

serveTo(handlesBills, leaseApi, {
  /** Open bills by month: those of one month, or all up to the end of this one. */
  getSelListRentContractBillPayOther({ billYearMonth, billType, type: _, ...query }, w) {
    // `ownersBills` also returns bills that are fully paid, so a chosen month needs the filter on
    // the open amount.
    const all = isGiven(billYearMonth)
      ? ownersBills(w, { billYearMonth }).filter(({ open }) => open > 0)
      : dues(w, 2, 1)
    const found = all
      .filter(hasBillType(billType))
      .filter(billFilter(w, query))
      .sort((a, b) => a.due.localeCompare(b.due))
    // The bills are sorted by due date first, so the months come out in order; 2026-03-15 falls
    // under 2026-03.
    return groupBy(found, ({ due }) => due.slice(0, 7)).map((some) => ({
      time: some[0]!.due.slice(0, 7),
      list: some.map((due) => payItem(w, due)),
    }))
  },
  /** The number of bills on each tab. */
  getSelListRentContractBillPayOtherTotalCount({ billType: _, timeFlag, ...query }, w) {
    // The type is taken out of the query, because otherwise the tab in view would bring the other
    // tab's count to zero.
    const all = boardDues(w, 2, timeFlag).filter(billFilter(w, query))
    const count = (type: number) => all.filter(hasBillType(type)).length
    return { totalTwo: count(rent), totalOne: count(deposit) }
  },
})

/** The bills behind one of the two figures above each kind of owners' bills, by `queryType`. */
function figureBills(w: World, { billType, queryType, ...query }: Query): { bill: Bill; money: number }[] {
  const second = Number(queryType) === 2
  const wanted = billFilter(w, query)
  // rents and deposits are paid from one list
  if (Number(billType) !== property)
    return boardDues(w, 2, second ? 5 : 1)
      .filter(wanted)
      .map((bill) => ({ bill, money: bill.open }))
  // The first figure for property fees covers the current year. The second has no such limit, so
  // that unpaid fees of earlier years count too.
  const days = second ? {} : { billYear: w.today.slice(0, 4) }
  const fees = joinParts(dividedBills(w, { fkCompanyId: query.fkCompanyId, ...days }, ['RentContractBill'])).filter(
    ({ bill }) => bill.doc.type === property && wanted(bill),
  )
  // `due` is an amount here, unlike `bill.due`, which is a date. The second figure takes what is
  // unpaid from before this month: on 2026-03-15 a fee due on 2026-02-28 counts, and one due on
  // 2026-03-01 doesn't.
  if (!second) return fees.map(({ bill, due: money }) => ({ bill, money }))
  // amounts on a sheet aren't paid yet
  return fees
    .filter(({ bill, unpaid }) => unpaid > 0 && bill.due < `${w.today.slice(0, 7)}-01`)
    .map(({ bill, unpaid: money }) => ({ bill, money }))
}

/** The rooms of one contract, with their bills. */
function roomGroup(w: World, dues: readonly DueBill[]) {
  // Expects at least one due, and all of them from the same contract, as the grouping by
  // `masterId` ensures. The rooms are those of the whole contract, even if the bills were found
  // through one building.
  const rooms: ContractRoom[] = w.need('RentContract', dues[0]!.masterId).housingFormList
  const retList = dues.map((due) => payItem(w, due))
  return {
    houseNameOwner: roomNames(w, rooms),
    houseSizes: totalRoomSize(rooms),
    totalAmountVal: openTotal(dues),
    retList,
  }
}

serveTo(handlesBills, leaseBaseApi, {
  getPageStaticContractBillTotalYeraAndM(query, w) {
    // `queryType` comes after the spread, so it replaces one sent with the request. For property
    // fees the second total is what is unpaid from before this month.
    const total = (queryType: number) => sum(figureBills(w, { ...query, queryType }).map(({ money }) => money))
    return { yearTotal: total(1), monthTotal: total(2) }
  },
  getPageStaticContractBillTotalYeraAndMList: (query, w) =>
    page(figureBills(w, query), query, ({ bill, money }) => ({
      id: bill.doc.id,
      name: bill.person.name,
      houseName: roomNames(w, w.need('RentContract', bill.masterId).housingFormList),
      note: `${bill.doc.billName} ${bill.due}`,
      money,
    })),
  /** Property fees of the rooms of a building, in a quarter or in one month of it. */
  getSelListRentContractBillPay({ fkBuildingId, billYearMonth, billYear, billQuarter, billType, ...query }, w) {
    // A given month takes precedence, and year and quarter are then ignored.
    const days = isGiven(billYearMonth) ? { billYearMonth } : { billYear, billQuarter }
    // One room in the building is enough for a bill to match, and without a building every bill
    // passes.
    const inBuilding = ({ rooms }: Bill) =>
      !isGiven(fkBuildingId) || rooms.some((id) => w.get('RentHousing', id)?.fkBuildingId === String(fkBuildingId))
    const found = ownersBills(w, days)
      .filter(({ open }) => open > 0)
      .filter(hasBillType(billType))
      .filter(billFilter(w, query))
      .filter(inBuilding)
    // Grouping comes before paging, so a page counts contracts and doesn't split the bills of one.
    const groups = groupBy(found, ({ masterId }) => masterId)
    return page(groups, query, (some) => roomGroup(w, some))
  },
})
