import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { repairStates } from '../../../src/records/repair'
import { roomTypes, roomStates, roomStateNames } from '../../../src/records/room'
import { groupBy } from '../../../src/utils/groupBy'
import { isGiven, page, rowsOnPage, show } from '../../kernel/kind'
import { reply, serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { selectRooms, totalArea, unendedContracts } from '../../model/rooms'
import { letUntil } from './parties'

const byFloor = 10
/** rooms of each group, until the user asks for more */
const previewSize = 6

/** A room on a board, with the end of its lease and the number of open repairs. */
function boardRoom(room: Doc, w: World) {
  const shown = show('RentHousing', room, w)
  const reports = w.by('RentRepairReport', 'fkHousingId', room.id).filter(({ origin }) => origin === 'report')
  return {
    ...shown,
    fkCompanyName: w.get('RentCompany', room.fkCompanyId)?.simpleName || shown.fkCompanyName,
    leaseEndDate: room.agreementStatus === roomStates.vacant ? '' : letUntil(w, room),
    repairNum: reports.filter(({ status }) => status !== repairStates.done).length,
  }
}

/** The order in which boards name the states. */
const boardStates = [roomStates.vacant, roomStates.ending, roomStates.reserved, roomStates.sublet, roomStates.let]

serve(leaseApi, {
  /** Rooms by building or by floor. With a building in the query, pages through its rooms. */
  listHouse(query, w) {
    const floors = Number(query.showType) === byFloor
    const place = (room: Doc) => [room.fkBuildingId, ...(floors ? [room.buildUnitName, room.layerNo] : [])].join()
    const groups = groupBy(selectRooms(w, { type: roomTypes.forLetting, ...query }), place)
    const further = isGiven(query.fkBuildingId)
    const data = (further ? groups : rowsOnPage(groups, query)).map((rooms) => {
      const { fkBuildingId, buildUnitName, layerNo } = rooms[0]!
      return {
        buildId: fkBuildingId,
        buildUnitNameLayerNo: [
          w.get('RentBuilding', fkBuildingId)?.name,
          ...(floors ? [buildUnitName, layerNo] : []),
        ].join(''),
        size: totalArea(rooms),
        recordCount: rooms.length,
        listLayerHouse: (further ? rowsOnPage(rooms, query) : rooms.slice(0, previewSize)).map((room) =>
          boardRoom(room, w),
        ),
      }
    })
    return reply(data, { recordCount: groups.length })
  },

  /** The number of rooms in each state that the list can be filtered by. */
  statictisHouseTotal(query, w) {
    const rooms = selectRooms(w, { type: roomTypes.forLetting, ...query, agreementStatus: null })
    return boardStates.map((agreementStatus) => ({
      agreementStatus,
      agreementStatusDesc: roomStateNames[agreementStatus].word,
      numVal: rooms.filter((room) => room.agreementStatus === agreementStatus).length,
    }))
  },

  getListOwnerHousing: ({ reqId, ...query }, w) =>
    page(selectRooms(w, { ...query, type: roomTypes.owned, tenantOwnerId: reqId }), query, (room) =>
      show('RentHousing', room, w),
    ),
  getListTenantHousing: ({ reqId, ...query }, w) =>
    page(
      selectRooms(w, { ...query, type: roomTypes.forLetting }).filter((room) =>
        unendedContracts(w, 'RentAgreement', room.id).some(({ fkTenantId }) => fkTenantId === String(reqId)),
      ),
      query,
      (room) => show('RentHousing', room, w),
    ),
})

serve(newfunctionApi, {
  /** Each `RentHousingType` that rooms have, with their number. */
  gethouseType(query, w) {
    const rooms = selectRooms(w, { type: roomTypes.forLetting })
    const types = w.all('RentHousingType').map(({ id, name }) => ({
      fkDictId: id,
      fkDictName: name,
      size: rooms.filter(({ fkDictId }) => fkDictId === id).length,
    }))
    return page(
      types.filter(({ size }) => size),
      query,
    )
  },
})
