import type { Side } from '../../src/records/billPlan'
import { contractStates, type ContractRoom } from '../../src/records/contract'
import { reservationStates } from '../../src/records/reservation'
import { addDays } from '../../src/records/term'
import { inUse, show } from '../kernel/kind'
import type { World } from '../kernel/world'
import { lastDay, sides } from './contractBills'
import {
  contractsWithRoom,
  lettingStatus,
  restoreRoomStatus,
  setRoomOwner,
  setRoomStatus,
  unendedContracts,
} from './rooms'
import type { Contract } from './stored'

type Term = readonly [from: string, to: string]

/** The first and last day on which a contract occupies its rooms. */
export const occupiedDays = (contract: Record<string, any>): Term => [contract.begDate, lastDay(contract)]

/**
 * Returns a message if a contract can't have its rooms: if one is deleted, belongs to another company, or is occupied
 * on some of these days. Drafts occupy theirs, too, or two colleagues could let the same room.
 */
export function roomFault(
  w: World,
  kind: 'RentAgreement' | 'RentContract',
  { housingFormList, fkCompanyId }: Record<string, any>,
  [from, to]: Term,
  id?: unknown,
) {
  for (const { fkHousingId, fkHousingName } of housingFormList as ContractRoom[]) {
    const room = w.get('RentHousing', fkHousingId)
    // a room that was deleted later still existed in this term
    if (room && !inUse(room) && !((room.removedOn ?? '') >= to)) return `房源${fkHousingName}已删除`
    if (kind === 'RentAgreement' && room?.fkCompanyId !== String(fkCompanyId)) return `房源${fkHousingName}不属于出租方`
    for (const other of contractsWithRoom(w, kind, fkHousingId)) {
      const [begin, end] = occupiedDays(other)
      // a contract that ended before its beginning occupies no day
      if (other.id !== id && begin <= end && begin <= to && from <= end)
        return `房源${fkHousingName}已在其他合约中（${show(kind, other, w).name}，${begin} ~ ${end}）`
    }
  }
}

const reservations = (w: World) => w.by('PredetermineHome', 'status', reservationStates.open)

/** Returns a message if one of a lease's rooms is reserved for somebody else. */
export function reservedFault(w: World, rooms: ContractRoom[], own?: unknown) {
  for (const { id, housingIds, predetermineName } of reservations(w)) {
    const room = id !== own && rooms.find(({ fkHousingId }) => housingIds.includes(String(fkHousingId)))
    if (room) return `房源${room.fkHousingName}已由${predetermineName}预定，请从该预定转入住，或先取消预定`
  }
}

/**
 * Returns a message if a contract can't be renewed: if it already was, or its rooms are deleted or taken after its end.
 */
export function renewalFault(w: World, side: Side, contract: Contract) {
  const next = addDays(occupiedDays(contract)[1], 1)
  const day = next < w.today ? w.today : next
  return (
    roomFault(w, sides[side].kind, contract, [day, day], contract.id) ??
    (side === 'lease' ? reservedFault(w, contract.housingFormList) : undefined)
  )
}

/** Releases rooms of a lease. If it never began, rooms that were vacant before it keep their days of vacancy. */
export function releaseRooms(w: World, side: Side, contract: Contract, rooms: ContractRoom[], reason: string) {
  if (side === 'owner') return
  const [begin, end] = occupiedDays(contract)
  const neverBegan = contract.status === contractStates.draft || end < begin
  for (const { fkHousingId } of rooms) {
    const status = lettingStatus(w, fkHousingId, contract.id)
    const isBack = neverBegan && contract.roomsBefore?.[fkHousingId] === status
    ;(isBack ? restoreRoomStatus : setRoomStatus)(w, fkHousingId, status, reason)
  }
}

/** Whether the next contract for an owner's room is locked, which then says who owns the room. */
export const hasLaterContract = (w: World, { begDate }: Contract, room: unknown) =>
  unendedContracts(w, 'RentContract', room).some((one) => one.status === contractStates.locked && one.begDate > begDate)

/**
 * The rooms of a contract that still name another owner, or none. Contracts that are over or followed by another one say
 * nothing about today's owner.
 */
export function soldRooms(w: World, contract: Contract) {
  if (contract.endDate < w.today) return []
  return contract.housingFormList
    .map(({ fkHousingId }) => w.need('RentHousing', fkHousingId))
    .filter(({ id, tenantOwnerId }) => tenantOwnerId !== contract.fkOwnerId && !hasLaterContract(w, contract, id))
}

/**
 * Makes the owner of a contract that of its rooms, since they may have been sold. Returns the former owners, if there
 * are any.
 */
export function setRoomOwners(w: World, contract: Contract) {
  const { fkOwnerId } = contract
  const sold = soldRooms(w, contract)
  for (const { id } of sold) setRoomOwner(w, id, fkOwnerId)
  return sold.length > 0 && { ownersBefore: Object.fromEntries(sold.map((room) => [room.id, room.tenantOwnerId])) }
}

/** Gives rooms back to their former owners when a contract is unlocked, since it may have been entered by mistake. */
export function restoreRoomOwners(w: World, { fkOwnerId, ownersBefore = {} }: Contract) {
  for (const [id, tenantOwnerId] of Object.entries(ownersBefore))
    if (w.get('RentHousing', id)?.tenantOwnerId === fkOwnerId) setRoomOwner(w, id, tenantOwnerId)
}
