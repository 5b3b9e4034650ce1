/*
 * Adds up and lists tenants' and owners' bills for the statistics pages. dividedBills and
 * joinParts turn a query into rows with a due, a paid and an unpaid amount, which are then summed
 * by billTotals or paged as a list. Overviews and their detail lists start from the same row
 * functions, so a filter belongs there and not in one handler, or a figure stops matching its
 * list.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { billTypes } from '../../../src/records/billPlan'
import { totalRoomSize, type ContractRoom } from '../../../src/records/contract'
import { groupBy } from '../../../src/utils/groupBy'
import { isGiven, page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { billFilter } from '../../model/bills'
import { contractOfBill, sides } from '../../model/contractBills'
import { billTotals, dividedBills, groupByRoom, joinParts, type DividedBill } from '../../model/dividedBills'
import { boardDues } from '../../model/dues'
import { asCreated } from '../../model/history'
import { seesMoney } from '../../model/people'
import { groupByQuarter } from '../../model/period'
import { roomNames } from '../../model/rooms'

type Query = Record<string, any>

/** Tenants' bills in a query's period, without settlements. */
const tenantBills = (w: World, query: Query) =>
  joinParts(dividedBills(w, query, [sides.lease.bill])).filter(({ bill }) => bill.doc.type !== billTypes.settlement)

/** Owners' bills of one type: rent or property fees. */
const ownerBills = (w: World, { billType, ...query }: Query) =>
  joinParts(dividedBills(w, query, [sides.owner.bill])).filter(({ bill }) => bill.doc.type === Number(billType))

/**
 * Quarters and months follow the day on which a bill is due, whenever it was paid.
 */
const dueDay = ({ bill }: DividedBill) => bill.due
/**
 * The same three sums appear under different field names here, in feeTotalFields and in feeTotals,
 * because each answer has its own names for them.
 */
const billTotalFields = (rows: readonly DividedBill[]) => {
  const { due: amountTotal, paid: amountOk, unpaid: amountUn } = billTotals(rows)
  return { amountTotal, amountOk, amountUn }
}

/** By quarter and month. */
const yearTotals =
  (select: typeof ownerBills) =>
  ({ billYear, ...query }: Query, w: World) => {
    // billYear is taken out for the heading and put back here, since select needs it to find the
    // period.
    const rows = select(w, { ...query, billYear })
    // Inside the callbacks, rows means the bills of that quarter or month and hides the year's
    // rows. A month such as '2026-03' is cut to '03' and shown as 3月.
    const dataList = groupByQuarter(rows, dueDay).map(({ name, rows, months }) => ({
      name,
      ...billTotalFields(rows),
      dataList: months.map(({ month, rows }) => ({
        yearMonthDesc: `${Number(month.slice(5))}月`,
        yearMonthVal: month,
        ...billTotalFields(rows),
      })),
    }))
    return { yearDesc: `${billYear}年`, ...billTotalFields(rows), dataList }
  }

/** The codes of two lists, which show the unpaid and the paid part of each bill. */
const [unpaid, paid] = [0, 1]
/**
 * For a bill of 100 with 30 paid, no state gives 100, state 1 gives 30 and another given state
 * gives 70.
 */
const listedAmount = (state: unknown, row: DividedBill) =>
  !isGiven(state) ? row.due : Number(state) === paid ? row.paid : row.unpaid
/**
 * A partly paid bill is in both lists, with a different amount in each. A fully paid one has 0
 * unpaid and drops out of the unpaid list.
 */
const isListedIn = (state: unknown) => (row: DividedBill) => !isGiven(state) || listedAmount(state, row) !== 0

const contractRooms = (w: World, { bill }: DividedBill): ContractRoom[] => contractOfBill(w, bill).housingFormList

/**
 * The caller passes the amount because it depends on the list: the same bill shows its due, paid
 * or unpaid part.
 */
const ownerBillRow = (w: World, row: DividedBill, amount: number) => ({
  id: row.bill.doc.id,
  houseName: roomNames(w, contractRooms(w, row)),
  houseSize: totalRoomSize(contractRooms(w, row)),
  amount,
  billName: row.bill.doc.billName,
  dataFlag: 1,
  dataBillId: row.bill.doc.id,
})

/** Only open ones of owners, as their overview counts them. */
const nextMonthBills = (w: World, query: Query): DividedBill[] =>
  boardDues(w, 2, 5)
    .filter(billFilter(w, query))
    .map((bill) => ({ bill, due: bill.open, paid: 0, unpaid: bill.open }))

/**
 * Takes the world first and returns the function for a single row, which page can call directly.
 */
const feeRow = (w: World) => (row: DividedBill) => ({
  id: row.bill.doc.id,
  fkHouseName: roomNames(w, contractRooms(w, row)),
  staticAmountVal: row.due,
  billName: row.bill.doc.billName,
})
const feeTotalFields = (rows: readonly DividedBill[]) => {
  const { due: staticAmountVal, paid: staticAmountValOk, unpaid: staticAmountValUn } = billTotals(rows)
  return { staticAmountVal, staticAmountValOk, staticAmountValUn }
}
const feeTotals = (staticDateStr: string, rows: readonly DividedBill[]) => {
  const { due: total, paid: totalOk, unpaid: totalUn } = billTotals(rows)
  return { staticDateStr, total, totalOk, totalUn }
}

/** Property fees that should have been paid before this month. */
const overdueFees = (w: World, { billYear: _, ...query }: Query) =>
  ownerBills(w, { ...query, billType: billTypes.property })
    .filter(({ bill, unpaid }) => unpaid > 0 && bill.due.slice(0, 7) < w.today.slice(0, 7))
    .sort((a, b) => a.bill.due.localeCompare(b.bill.due))

// The two owner overviews run the same code and differ only by the billType in the query. Without
// a billType, Number gives NaN, which equals no type, and the result is empty.
serveTo(seesMoney, leaseBaseApi, {
  getPageStaticAgreementBillByOwner: yearTotals(tenantBills),
  getPageStaticContractBillByOwner: yearTotals(ownerBills),
  getPageStaticContractBill: yearTotals(ownerBills),
  getPageStaticAgreementBillItemDetail({ status, ...query }, w) {
    // status is kept out of the query and applied to the finished rows, because being paid is
    // judged by amounts.
    const rows = tenantBills(w, query).filter(isListedIn(status))
    return page(rows, query, (row) => ({
      id: row.bill.doc.id,
      houseName: roomNames(w, contractRooms(w, row)),
      objPersonName: row.bill.person.name,
      billName: row.bill.doc.billName,
      payDateCreate: row.bill.due,
      totalAmountAble: row.due,
      auditAmount: row.paid,
      totalAmountReal: row.unpaid,
      billMemo: row.bill.doc.billMemo,
      // in the list of what was paid, each row is the paid part of a bill
      finalAuditFlag: row.unpaid && Number(status) !== paid ? unpaid : paid,
      createBy: asCreated(contractOfBill(w, row.bill)).fkDefEmpName,
      createTime: row.bill.doc.createTime,
    }))
  },
  getPageStaticContractBillItemDetail({ auditStatus, queryType, ...query }, w) {
    // Rows of nextMonthBills have the open amount as due and unpaid, and 0 as paid. With queryType
    // 2, the list of paid amounts is therefore empty.
    const rows = Number(queryType) === 2 ? nextMonthBills(w, query) : ownerBills(w, query)
    return page(rows.filter(isListedIn(auditStatus)), query, (row) =>
      ownerBillRow(w, row, listedAmount(auditStatus, row)),
    )
  },
  getPageStaticContractBillByThisMonth(query, w) {
    // overdueFees drops billYear, so fees of earlier years count as well. It picks bills with
    // something unpaid, but the totals cover them whole: 100 due with 30 paid adds 100 to total,
    // 30 to totalOk and 70 to totalUn.
    const rows = overdueFees(w, query)
    return {
      ...feeTotals('合计', rows),
      list: groupBy(rows, ({ bill }) => bill.due.slice(0, 7)).map((month) => ({
        staticDateStr: month[0]!.bill.due.slice(0, 7),
        ...feeTotalFields(month),
      })),
    }
  },
  getPageStaticContractBillByThisMonthDetail: (query, w) => page(overdueFees(w, query), query, feeRow(w)),
  getPageStaticContractBillByAllBuild(query, w) {
    // All property fees of the year, paid or not, unlike the overdue ones above.
    const rows = ownerBills(w, { ...query, billType: billTypes.property })
    // A bill is assigned to buildings through its rooms. Rooms that aren't found or have no
    // building share one group with an empty name.
    return {
      ...feeTotals(`${query.billYear}年`, rows),
      list: groupByRoom(rows, (room) => w.get('RentHousing', room)?.fkBuildingId ?? '').map(({ key, rows }) => ({
        staticDateStr: w.get('RentBuilding', key)?.name ?? '',
        fkBuildingId: key,
        ...feeTotalFields(rows),
      })),
    }
  },
  // Has to select the same bills as the overview by building, whose figures this list explains.
  getPageStaticContractBillByAllBuildDetail: (query, w) =>
    page(ownerBills(w, { ...query, billType: billTypes.property }), query, feeRow(w)),
})
