/*
 * Computes the yearly charts of the letting business: rents and fees by month, rents by building,
 * the occupied share of the area, and the rooms vacant today. Money follows the due dates of
 * bills, not the days of payment. `billsByMonth` sorts a year's bills into one list per month, and
 * the other functions total these lists or split them by building. They match months by position,
 * so the order of `monthsOfYear` has to be kept throughout.
 */
import { appApi } from '../../../src/api/appApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { billTypes } from '../../../src/records/billPlan'
import { roomTypes, roomStates } from '../../../src/records/room'
import { monthEnd } from '../../../src/records/term'
import { getDiffDays } from '../../../src/utils/common'
import { groupBy, ensureList } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { isGiven } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { bills, type Bill } from '../../model/bills'
import { contractOfBill } from '../../model/contractBills'
import { amountForRooms } from '../../model/flows'
import { asOf } from '../../model/history'
import { seesMoney } from '../../model/people'
import { monthsOfYear } from '../../model/period'
import { emptySince, roomsOn, selectRooms, shortName, totalArea, wasVacant } from '../../model/rooms'
import { percent, yearOf } from './ledger'

type Query = Record<string, any>

const { rent, property } = billTypes

/**
 * Contracts' bills of one type, by the month in which they are due. A bill counts for the company that had the contract
 * then.
 */
function billsByMonth(w: World, kind: string, type: number, year: string, { fkCompanyId }: Query) {
  // Uses the contract as it stood on the due date. If it passed from company A to B in June, the
  // bill due in March still counts for A.
  const companyOf = (bill: Bill) => asOf(contractOfBill(w, bill), bill.due).fkCompanyId
  const found = bills(w, { yearMonth: year }, [kind])
    .filter(({ doc }) => doc.type === type)
    .filter((bill) => !isGiven(fkCompanyId) || companyOf(bill) === String(fkCompanyId))
  // A month without bills keeps an empty list. Dropping it would shift the later months, since
  // callers pair lists by index.
  return monthsOfYear(year).map((month) => found.filter((bill) => bill.due.startsWith(month)))
}
const totalsByMonth = (months: Bill[][]) => months.map((found) => sum(found.map(({ real }) => real)))
const tenantRents = (w: World, year: string, query: Query) =>
  totalsByMonth(billsByMonth(w, 'RentAgreementBill', rent, year, query))
const ownerRents = (w: World, year: string, query: Query) =>
  totalsByMonth(billsByMonth(w, 'RentContractBill', rent, year, query))
/**
 * Subtracts month by month: 5000 due from tenants and 4200 due to owners leave 800. The result is
 * negative where the owners' rents are higher.
 */
const rentMargin = (w: World, year: string, query: Query) => {
  const paid = ownerRents(w, year, query)
  return tenantRents(w, year, query).map((amount, month) => minus(amount, paid[month]))
}
/**
 * Keyed by the `selectType` that the page sends. The three functions share one signature, so
 * `operateGraphTwo` can call whichever is chosen.
 */
const rentsByCode: Record<string, typeof tenantRents> = { 1: ownerRents, 2: tenantRents, 3: rentMargin }

const monthRows = (year: string, amounts: number[]) =>
  monthsOfYear(year).map((yearMonth, month) => ({ yearMonth, totalAmount: amounts[month] }))

const lettableRooms = (w: World, { fkCompanyId, fkBuildingId }: Query) =>
  selectRooms(w, { type: roomTypes.forLetting, fkCompanyId, fkBuildingId })

/** The tenants' rents due in each month of a year, by building, including deleted rooms. */
function rentsByBuilding(query: Query, w: World) {
  const rooms = w.by('RentHousing', 'type', roomTypes.forLetting)
  // Holds just the rooms for letting; a room of another type has no entry and yields undefined as
  // its building.
  const buildingOf = new Map(rooms.map(({ id, fkBuildingId }) => [id, fkBuildingId as string]))
  const months = billsByMonth(w, 'RentAgreementBill', rent, yearOf(w, query), query).map((found) => {
    const parts = new Map<string | undefined, number[]>()
    // The set makes a building count once per bill. For a bill on two rooms in building A and one
    // in B, the loop runs twice, and A's round takes the share of both its rooms together. Looping
    // over rooms instead would add A's share twice.
    for (const { real, rooms } of found)
      for (const building of new Set(rooms.map((room) => buildingOf.get(room)))) {
        const part = amountForRooms(real, rooms, (room) => buildingOf.get(room) === building)
        ensureList(parts, building).push(part)
      }
    return parts
  })
  // Starts from the rooms and not from the bills, so the shares collected under undefined for
  // other rooms don't form a row of their own.
  return groupBy(rooms, ({ fkBuildingId }) => fkBuildingId)
    .filter(([room]) => !isGiven(query.fkBuildingId) || room!.fkBuildingId === String(query.fkBuildingId))
    .map((rooms) => {
      const { fkBuildingId: buildId } = rooms[0]!
      // A month in which the building has no share becomes 0, which keeps the list aligned with
      // the months. Buildings with nothing but zeros are dropped afterwards.
      const list = months.map((parts) => sum(parts.get(buildId) ?? []))
      return { buildId, buildName: w.get('RentBuilding', buildId)?.name, list }
    })
    .filter(({ list }) => list.some(Boolean))
}

/** The occupied part of the area at the end of each month, in percent. */
const occupancy = (query: Query, w: World) =>
  monthsOfYear(yearOf(w, query))
    .filter((month) => month <= w.today.slice(0, 7))
    .map((yearMonth) => {
      // The current month is measured at its last day as well, even while that is still ahead.
      const day = monthEnd(yearMonth)
      // The rooms are fetched anew for each month, so both areas belong to the same day. The rate
      // weighs area, not the number of rooms: one empty room of 100 in a total of 400 leaves 75
      // percent.
      const all = roomsOn(w, day, query)
      const taken = all.filter((room) => !wasVacant(w, room, day))
      return { yearMonth, usingRate: percent(totalArea(taken), totalArea(all)) }
    })

serveTo(seesMoney, workOvertimeApi, {
  operateGraph(query, w) {
    const year = yearOf(w, query)
    // These are the property fees in the owners' contracts; bills of tenants' contracts aren't
    // included.
    const fees = totalsByMonth(billsByMonth(w, 'RentContractBill', property, year, query))
    const lines = { 租客房租: tenantRents(w, year, query), 业主房租: ownerRents(w, year, query), 物业费: fees }
    return Object.entries(lines).map(([typeDesc, amounts]) => ({ typeDesc, list: monthRows(year, amounts) }))
  },
  operateGraphTwo(query, w) {
    // A missing or unknown code falls back on the tenants' rents.
    const rentsOfYear = rentsByCode[query.selectType] ?? tenantRents
    // Counts back from the chosen year: for 2024 the two rounds give 2024 and 2023. Each result is
    // wrapped in a list of one series.
    const [thisYear, lastYear] = [0, 1].map((back) => {
      const year = String(Number(yearOf(w, query)) - back)
      return [{ year, list: monthRows(year, rentsOfYear(w, year, query)) }]
    })
    return { thisYear, lastYear }
  },
  /** the vacant rooms of today, building by building, the longest vacancy first */
  cartogram(query, w) {
    // Relies on the state stored with the room, which holds for today; `occupancy` needs past days
    // and therefore asks `wasVacant`. If the idle days of a room can't be told, it is sorted as 0.
    const vacant = lettableRooms(w, query).filter(({ agreementStatus }) => agreementStatus === roomStates.vacant)
    return groupBy(vacant, ({ fkBuildingId }) => fkBuildingId).map((rooms) => ({
      buildId: rooms[0]!.fkBuildingId,
      buildName: w.get('RentBuilding', rooms[0]!.fkBuildingId)?.name,
      dataList: rooms
        .map((room) => ({ houseName: shortName(w, room), startTime: emptySince(w, room) }))
        .map((row) => ({ ...row, idleDay: getDiffDays(row.startTime, w.today) }))
        .sort((a, b) => (b.idleDay ?? 0) - (a.idleDay ?? 0)),
    }))
  },
  getRentAmoutBySizeRate: rentsByBuilding,
})
// Both APIs offer the rents by building, with the same handler behind them.
serveTo(seesMoney, appApi, { getRentHousingAgreementRate: occupancy, getRentAmoutBySizeRate: rentsByBuilding })
