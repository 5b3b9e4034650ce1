import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { billTypes } from '../../../src/records/billPlan'
import { roomSize, type ContractRoom } from '../../../src/records/contract'
import { groupBy } from '../../../src/utils/groupBy'
import { given, page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { asked } from '../../model/bills'
import { byQuarter, byRooms, counted, totals, whole, type Counted } from '../../model/counted'
import { sides } from '../../model/contractBills'
import { boardDues } from '../../model/dues'
import { asMade } from '../../model/history'
import { seesMoney } from '../../model/people'
import { roomNames } from '../../model/rooms'

type Query = Record<string, any>

/** Tenants' bills in a query's period, without settlements. */
const tenants = (w: World, query: Query) =>
  whole(counted(w, query, [sides.lease.bill])).filter(({ bill }) => bill.doc.type !== billTypes.settlement)

/** Owners' bills of one type: rent or property fees. */
const owners = (w: World, { billType, ...query }: Query) =>
  whole(counted(w, query, [sides.owner.bill])).filter(({ bill }) => bill.doc.type === Number(billType))

const dueOf = ({ bill }: Counted) => bill.due
const sums = (rows: readonly Counted[]) => {
  const { due: amountTotal, paid: amountOk, unpaid: amountUn } = totals(rows)
  return { amountTotal, amountOk, amountUn }
}

/** The totals of a year by quarter and month. */
const yearOf =
  (select: typeof owners) =>
  ({ billYear, ...query }: Query, w: World) => {
    const rows = select(w, { ...query, billYear })
    const dataList = byQuarter(rows, dueOf).map(({ name, rows, months }) => ({
      name,
      ...sums(rows),
      dataList: months.map(({ month, rows }) => ({
        yearMonthDesc: `${Number(month.slice(5))}月`,
        yearMonthVal: month,
        ...sums(rows),
      })),
    }))
    return { yearDesc: `${billYear}年`, ...sums(rows), dataList }
  }

/** The codes of two lists, which show the unpaid and the paid part of each bill. */
const [unpaid, paid] = [0, 1]
const amountIn = (state: unknown, row: Counted) =>
  !given(state) ? row.due : Number(state) === paid ? row.paid : row.unpaid
const standsIn = (state: unknown) => (row: Counted) => !given(state) || amountIn(state, row) !== 0

const contractOf = (w: World, { bill }: Counted) =>
  w.need(bill.kind === sides.lease.bill ? sides.lease.kind : sides.owner.kind, bill.masterId)
const roomsOf = (w: World, row: Counted): ContractRoom[] => contractOf(w, row).housingFormList

const ownersRow = (w: World, row: Counted, amount: number) => ({
  id: row.bill.doc.id,
  houseName: roomNames(w, roomsOf(w, row)),
  houseSize: roomSize(roomsOf(w, row)),
  amount,
  billName: row.bill.doc.billName,
  dataFlag: 1,
  dataBillId: row.bill.doc.id,
})

/** Owners' open bills of next month, as their overview counts them. */
const coming = (w: World, query: Query): Counted[] =>
  boardDues(w, 2, 5)
    .filter(asked(w, query))
    .map((bill) => ({ bill, due: bill.open, paid: 0, unpaid: bill.open }))

const feeRow = (w: World) => (row: Counted) => ({
  id: row.bill.doc.id,
  fkHouseName: roomNames(w, roomsOf(w, row)),
  staticAmountVal: row.due,
  billName: row.bill.doc.billName,
})
const feeSums = (rows: readonly Counted[]) => {
  const { due: staticAmountVal, paid: staticAmountValOk, unpaid: staticAmountValUn } = totals(rows)
  return { staticAmountVal, staticAmountValOk, staticAmountValUn }
}
const feeTotals = (staticDateStr: string, rows: readonly Counted[]) => {
  const { due: total, paid: totalOk, unpaid: totalUn } = totals(rows)
  return { staticDateStr, total, totalOk, totalUn }
}

/** Property fees that should have been paid before this month. */
const overdueFees = (w: World, { billYear: _, ...query }: Query) =>
  owners(w, { ...query, billType: billTypes.property })
    .filter(({ bill, unpaid }) => unpaid > 0 && bill.due.slice(0, 7) < w.today.slice(0, 7))
    .sort((a, b) => a.bill.due.localeCompare(b.bill.due))

serveTo(seesMoney, leaseBaseApi, {
  getPageStaticAgreementBillByOwner: yearOf(tenants),
  getPageStaticContractBillByOwner: yearOf(owners),
  getPageStaticContractBill: yearOf(owners),
  getPageStaticAgreementBillItemDetail({ status, ...query }, w) {
    const rows = tenants(w, query).filter(standsIn(status))
    return page(rows, query, (row) => ({
      id: row.bill.doc.id,
      houseName: roomNames(w, roomsOf(w, row)),
      objPersonName: row.bill.person.name,
      billName: row.bill.doc.billName,
      payDateCreate: row.bill.due,
      totalAmountAble: row.due,
      auditAmount: row.paid,
      totalAmountReal: row.unpaid,
      billMemo: row.bill.doc.billMemo,
      // in the list of what was paid, each row is the paid part of a bill
      finalAuditFlag: row.unpaid && Number(status) !== paid ? unpaid : paid,
      createBy: asMade(contractOf(w, row)).fkDefEmpName,
      createTime: row.bill.doc.createTime,
    }))
  },
  getPageStaticContractBillItemDetail({ auditStatus, queryType, ...query }, w) {
    const rows = Number(queryType) === 2 ? coming(w, query) : owners(w, query)
    return page(rows.filter(standsIn(auditStatus)), query, (row) => ownersRow(w, row, amountIn(auditStatus, row)))
  },
  getPageStaticContractBillByThisMonth(query, w) {
    const rows = overdueFees(w, query)
    return {
      ...feeTotals('合计', rows),
      list: groupBy(rows, ({ bill }) => bill.due.slice(0, 7)).map((month) => ({
        staticDateStr: month[0]!.bill.due.slice(0, 7),
        ...feeSums(month),
      })),
    }
  },
  getPageStaticContractBillByThisMonthDetail: (query, w) => page(overdueFees(w, query), query, feeRow(w)),
  getPageStaticContractBillByAllBuild(query, w) {
    const rows = owners(w, { ...query, billType: billTypes.property })
    return {
      ...feeTotals(`${query.billYear}年`, rows),
      list: byRooms(rows, (room) => w.get('RentHousing', room)?.fkBuildingId ?? '').map(({ key, rows }) => ({
        staticDateStr: w.get('RentBuilding', key)?.name ?? '',
        fkBuildingId: key,
        ...feeSums(rows),
      })),
    }
  },
  getPageStaticContractBillByAllBuildDetail: (query, w) =>
    page(owners(w, { ...query, billType: billTypes.property }), query, feeRow(w)),
})
