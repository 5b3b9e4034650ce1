/*
 * Changes whether a room counts as let, removes rooms, and serves a room's public path and log.
 * The changing handlers are served for letsRooms and share one pattern: find the room, run the
 * checks, then write. They rely on refuse ending the request, so a new check belongs before the
 * first write.
 */
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { contractStates } from '../../../src/records/contract'
import { roomTypes, roomStates } from '../../../src/records/room'
import { rowsOnPage } from '../../kernel/kind'
import { Reply, serve, serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { devicesIn, freeDevice, setVacated } from '../../model/doors'
import { logOf, writeLog } from '../../model/log'
import { letsRooms } from '../../model/people'
import { agreeWithTenant, existingRoom, residentFault, roomsSharing, shortName } from '../../model/rooms'
import { ensureListingPath } from './listing'
import { currentContract } from './parties'

const { vacant, let: rented, reserved, sublet, ending } = roomStates

serveTo(letsRooms, leaseApi, {
  /** Marks a room as let again: nobody takes it over, or the tenant stays after all, or has never left. */
  editAgreementStatus({ houseId }, w) {
    const room = existingRoom(w, houseId)
    // Rooms of other types get no lease here, so neverLeft is false for them and only the statuses
    // sublet and ending let them pass.
    const lease = room.type === roomTypes.forLetting ? currentContract(w, room) : undefined
    // A vacant room qualifies only while its current contract is locked. A vacant room without
    // such a contract is refused below.
    const neverLeft = room.agreementStatus === vacant && lease?.status === contractStates.locked
    if (!neverLeft && ![sublet, ending].some((state) => state === room.agreementStatus))
      refuse('只有转租、不续租或合约未终止的房源可以设为出租')
    // Takes back the setVacated(w, id, true) of setAgreementStatusRentHousing. Flag and status are
    // changed together in both handlers and should stay in step.
    setVacated(w, houseId, false)
    agreeWithTenant(w, room.id, rented, '设为出租')
  },
  setAgreementStatusRentHousing({ reqId }, w) {
    const { id, agreementStatus } = existingRoom(w, reqId)
    if (agreementStatus !== rented) refuse('房源未出租，不能退租')
    // residentFault gives the text of the refusal, or something falsy if nothing stands in the
    // way. It has to be asked before the room is marked as vacated.
    const fault = residentFault(w, id)
    if (fault) refuse(fault)
    setVacated(w, id, true)
    agreeWithTenant(w, id, vacant, '设为退租')
  },
})

serveTo(letsRooms, newfunctionApi, {
  delectHouse({ reqId }, w) {
    const room = existingRoom(w, reqId)
    if (currentContract(w, room)) refuse('房源已签约，合约终止后才能删除')
    if (room.agreementStatus === reserved) refuse('房源已被预定，取消预定后才能删除')
    // Only the first room that uses this one is named. If there are several, the next one turns up
    // when the user tries again.
    const [taker] = roomsSharing(w, room)
    if (taker) refuse(`该房源已用于出租房源${shortName(w, taker.room)}，请先删除或调整后者`)
    // Devices are released only after all checks have passed, so a refused removal leaves them in
    // place.
    for (const device of devicesIn(w, room.id)) freeDevice(w, device)
    writeLog(w, 'room', '删除房源', room.id)
    // The room is marked with status 0 and the day of removal, not erased, so records that hold
    // its id can still find it.
    w.put('RentHousing', room.id, { status: 0, removedOn: w.today })
  },
})

serve(appApi, {
  /** Returns the path of a room's public page, on which the user is named. */
  createNote: ({ reqId }, w) => ensureListingPath(w, existingRoom(w, reqId)),

  getRentHousingRenovationLog(query, w) {
    const entries = logOf(w, 'room', query.homeId)
    // Clients expect the text as logContent, so notes is renamed. total counts the entries before
    // paging: with 25 entries and 10 on a page, records has 10 and total is 25.
    const records = rowsOnPage(entries, query).map(({ notes: logContent, ...entry }) => ({ ...entry, logContent }))
    return new Reply({ code: 200, msg: '操作成功', records, total: entries.length })
  },
})
