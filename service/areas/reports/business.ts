import { appApi } from '../../../src/api/appApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { billTypes } from '../../../src/records/billPlan'
import { roomKinds, roomState } from '../../../src/records/room'
import { monthEnd } from '../../../src/records/term'
import { getDiffDays } from '../../../src/utils/common'
import { groupBy, listIn } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { given } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { bills, type Bill } from '../../model/bills'
import { share } from '../../model/flows'
import { asOf } from '../../model/history'
import { seesMoney } from '../../model/people'
import { monthsOf } from '../../model/period'
import { areaOf, emptySince, roomsOn, selectRooms, shortName, wasVacant } from '../../model/rooms'
import { percent, yearOf } from './ledger'

type Query = Record<string, any>

const { rent, property } = billTypes

/**
 * Contracts' bills of one type, by the month in which they are due. A bill counts for the company that had the contract
 * then.
 */
function due(w: World, kind: string, type: number, year: string, { fkCompanyId }: Query) {
  const companyOf = (bill: Bill) => asOf(w.find(bill.masterId)!.doc, bill.due).fkCompanyId
  const found = bills(w, { yearMonth: year }, [kind])
    .filter(({ doc }) => doc.type === type)
    .filter((bill) => !given(fkCompanyId) || companyOf(bill) === String(fkCompanyId))
  return monthsOf(year).map((month) => found.filter((bill) => bill.due.startsWith(month)))
}
const sums = (months: Bill[][]) => months.map((found) => sum(found.map(({ real }) => real)))
const tenants = (w: World, year: string, query: Query) => sums(due(w, 'RentAgreementBill', rent, year, query))
const owners = (w: World, year: string, query: Query) => sums(due(w, 'RentContractBill', rent, year, query))
const margin = (w: World, year: string, query: Query) => {
  const paid = owners(w, year, query)
  return tenants(w, year, query).map((amount, month) => minus(amount, paid[month]))
}
const rents: Record<string, typeof tenants> = { 1: owners, 2: tenants, 3: margin }

const periods = (year: string, amounts: number[]) =>
  monthsOf(year).map((yearMonth, month) => ({ yearMonth, totalAmount: amounts[month] }))

const lettable = (w: World, { fkCompanyId, fkBuildingId }: Query) =>
  selectRooms(w, { type: roomKinds.forLetting, fkCompanyId, fkBuildingId })

/** The tenants' rents due in each month of a year, by building, including deleted rooms. */
function byBuilding(query: Query, w: World) {
  const rooms = w.by('RentHousing', 'type', roomKinds.forLetting)
  const buildingOf = new Map(rooms.map(({ id, fkBuildingId }) => [id, fkBuildingId as string]))
  const months = due(w, 'RentAgreementBill', rent, yearOf(w, query), query).map((found) => {
    const parts = new Map<string | undefined, number[]>()
    for (const { real, rooms } of found)
      for (const building of new Set(rooms.map((room) => buildingOf.get(room)))) {
        const part = share(real, rooms, (room) => buildingOf.get(room) === building)
        listIn(parts, building).push(part)
      }
    return parts
  })
  return groupBy(rooms, ({ fkBuildingId }) => fkBuildingId)
    .filter(([room]) => !given(query.fkBuildingId) || room!.fkBuildingId === String(query.fkBuildingId))
    .map((rooms) => {
      const { fkBuildingId: buildId } = rooms[0]!
      const list = months.map((parts) => sum(parts.get(buildId) ?? []))
      return { buildId, buildName: w.get('RentBuilding', buildId)?.name, list }
    })
    .filter(({ list }) => list.some(Boolean))
}

/** The occupied part of the area at the end of each month, in percent. */
const occupancy = (query: Query, w: World) =>
  monthsOf(yearOf(w, query))
    .filter((month) => month <= w.today.slice(0, 7))
    .map((yearMonth) => {
      const day = monthEnd(yearMonth)
      const all = roomsOn(w, day, query)
      const taken = all.filter((room) => !wasVacant(w, room, day))
      return { yearMonth, usingRate: percent(areaOf(taken), areaOf(all)) }
    })

serveTo(seesMoney, workOvertimeApi, {
  operateGraph(query, w) {
    const year = yearOf(w, query)
    const fees = sums(due(w, 'RentContractBill', property, year, query))
    const lines = { 租客房租: tenants(w, year, query), 业主房租: owners(w, year, query), 物业费: fees }
    return Object.entries(lines).map(([typeDesc, amounts]) => ({ typeDesc, list: periods(year, amounts) }))
  },
  operateGraphTwo(query, w) {
    const of = rents[query.selectType] ?? tenants
    const [thisYear, lastYear] = [0, 1].map((back) => {
      const year = String(Number(yearOf(w, query)) - back)
      return [{ year, list: periods(year, of(w, year, query)) }]
    })
    return { thisYear, lastYear }
  },
  /** the vacant rooms of today, building by building, the longest vacancy first */
  cartogram(query, w) {
    const vacant = lettable(w, query).filter(({ agreementStatus }) => agreementStatus === roomState.vacant)
    return groupBy(vacant, ({ fkBuildingId }) => fkBuildingId).map((rooms) => ({
      buildId: rooms[0]!.fkBuildingId,
      buildName: w.get('RentBuilding', rooms[0]!.fkBuildingId)?.name,
      dataList: rooms
        .map((room) => ({ houseName: shortName(w, room), startTime: emptySince(w, room) }))
        .map((row) => ({ ...row, idleDay: getDiffDays(row.startTime, w.today) }))
        .sort((a, b) => (b.idleDay ?? 0) - (a.idleDay ?? 0)),
    }))
  },
  getRentAmoutBySizeRate: byBuilding,
})
serveTo(seesMoney, appApi, { getRentHousingAgreementRate: occupancy, getRentAmoutBySizeRate: byBuilding })
