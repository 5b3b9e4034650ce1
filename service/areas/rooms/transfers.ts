import { mobileApi } from '../../../src/api/mobileApi'
import { companyFields, type ContractRoom } from '../../../src/records/contract'
import { fewNames } from '../../../src/utils/common'
import { inUse, isGiven, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { billOf } from '../../model/bills'
import { handOverContract } from '../../model/contracts'
import { changeFromToday } from '../../model/history'
import { writeLog } from '../../model/log'
import { letsRooms } from '../../model/people'
import { existingRoom, roomName, roomsSharing, sharesOf, shortName, unendedContracts } from '../../model/rooms'
import { sheetLines } from '../../model/sheets'
import { contractKind, isOwned } from './parties'

/** The drafts and current contracts with a room, with the current names of their parties. */
const roomContracts = (w: World, room: Doc) =>
  unendedContracts(w, contractKind(room), room.id).map((contract) => show(contractKind(room), contract, w))

/**
 * The rooms that move with this one: those of its contracts, which have one company, and those that it is made of or
 * part of.
 */
const boundRoomIds = (w: World, room: Doc): string[] => [
  ...roomContracts(w, room).flatMap(({ housingFormList }) =>
    (housingFormList as ContractRoom[]).map(({ fkHousingId }) => String(fkHousingId)),
  ),
  ...sharesOf(room).map(({ ownerHousingId }) => ownerHousingId),
  ...roomsSharing(w, room).map((taker) => taker.room.id),
]

/** The chosen rooms of a company with all that have to move along. Rooms that other companies let stay there. */
function withBoundRooms(w: World, chosen: Doc[]): Doc[] {
  const rooms = new Map(chosen.map((room) => [room.id, room]))
  // the loop also visits the rooms that it adds
  for (const room of rooms.values())
    for (const id of boundRoomIds(w, room)) {
      const other = w.get('RentHousing', id)
      if (other && (isOwned(other) || other.fkCompanyId === chosen[0]!.fkCompanyId)) rooms.set(id, other)
    }
  return [...rooms.values()]
}

/** Refuses if rooms made of an owner contract's rooms would stay behind, unless the new company already has them. */
function checkRoomsLeftBehind(w: World, rooms: readonly Doc[], buyer: string) {
  const going = new Set(rooms.map(({ id }) => id))
  for (const { name, housingFormList } of rooms.filter(isOwned).flatMap((room) => roomContracts(w, room))) {
    const others = (housingFormList as ContractRoom[])
      .flatMap(({ fkHousingId }) => roomsSharing(w, w.need('RentHousing', fkHousingId)))
      .filter(({ room }) => inUse(room) && !going.has(room.id) && room.fkCompanyId !== buyer)
    const names = [...new Set(others.map(({ room }) => shortName(w, room)))]
    if (names.length)
      refuse(`业主合约“${name}”中的房源${fewNames(names, String, '间')}属于其他公司，请先转让到同一公司`)
  }
}

serveTo(letsRooms, mobileApi, {
  getListAdjustHouse: ({ ids = [] }, w) =>
    (ids as string[])
      .map((id) => existingRoom(w, id))
      .map((room) => ({
        tenantHousingName: roomName(w, room),
        listTenantAgreement: roomContracts(w, room).map(({ id, name }) => ({ id, agreementName: name })),
        listOwnerHousing: withBoundRooms(w, [room])
          .filter(isOwned)
          .map((owned) => ({
            ownerHousingName: roomName(w, owned),
            listOwnerContract: roomContracts(w, owned).map(({ id, name }) => ({ id, contractName: name })),
          })),
      })),
  saveBatchAdjustHouse({ ids, fromFkCompanyId, toFkCompanyId, adjustPic, adjustMemo }, w) {
    const target = w.need('RentCompany', toFkCompanyId, '请选择转入公司')
    if (target.id === String(fromFkCompanyId)) refuse('转入公司不能与转出公司相同')
    if (!inUse(target)) refuse('转入公司已停用，请选择其他公司')
    if (!isGiven(adjustPic)) refuse('请上传凭证')
    const chosen = (ids as string[]).map((id) => existingRoom(w, id))
    if (!chosen.length) refuse('请至少选择一个房源')
    for (const room of chosen)
      if (room.fkCompanyId !== String(fromFkCompanyId)) refuse(`房源${roomName(w, room)}不属于转出公司`)
    const rooms = withBoundRooms(w, chosen)
    // owners' rooms can't be chosen, but move along
    const missing = rooms.filter((room) => !isOwned(room) && !chosen.some(({ id }) => id === room.id))
    if (missing.length)
      refuse(`房源${fewNames(missing, (room) => roomName(w, room), '间')}与所选房源在同一合约中，请一起转让`)
    checkRoomsLeftBehind(w, rooms, target.id)

    for (const room of rooms) {
      for (const { id } of roomContracts(w, room)) handOverContract(w, contractKind(room), id, companyFields(target))
      changeFromToday(w, 'RentHousing', room.id, { fkCompanyId: target.id })
      const notes = `转让至${target.name}${adjustMemo ? `：${adjustMemo}` : ''}`
      writeLog(w, 'room', notes, room.id, { picPaths: adjustPic })
    }
    // sheets under way are paid from the accounts of the new company
    for (const { id } of w.by('RentCollect', 'fkCompanyId', fromFkCompanyId)) {
      const unpaid = sheetLines(w, id).filter(({ cashDate }) => !cashDate)
      const [company, ...others] = new Set(unpaid.map(({ billId }) => billOf(w, billId).companyId))
      if (company && !others.length) w.put('RentCollect', id, { fkCompanyId: company })
    }
    w.add('RoomTransfer', { ids, fromFkCompanyId, toFkCompanyId: target.id, adjustPic, adjustMemo })
  },
})
