import { contractStates, type ContractRoom } from '../../src/records/contract'
import { reservationStates } from '../../src/records/reservation'
import { roomTypes, roomStates, roomStateNames, type RoomShare } from '../../src/records/room'
import { addDays } from '../../src/records/term'
import { ensureList } from '../../src/utils/groupBy'
import { minus, sum } from '../../src/utils/money'
import { inUse, isFound, isGiven, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type Records, type World } from '../kernel/world'
import { lastDay } from './contractBills'
import { asOf } from './history'
import { writeLog } from './log'
import { wholeAddress } from './regions'
import type { Contract } from './stored'

const { vacant, let: rented, reserved, sublet, ending } = roomStates
const { owned, forLetting } = roomTypes

export function existingRoom(w: World, id: unknown) {
  const room = w.get('RentHousing', id)
  return room && inUse(room) ? room : refuse('房源不存在或已删除')
}

/**
 * Sets a room's letting status, which has to be that of `lettingStatus`. Nothing else may write it, so that the log and
 * the days of vacancy stay right.
 */
export function setRoomStatus(w: World, id: unknown, agreementStatus: number, reason: string) {
  const room = w.need('RentHousing', id, '房源不存在或已删除')
  if (room.agreementStatus === agreementStatus) return
  const change = [room.agreementStatus, agreementStatus].map((status) => roomStateNames[status]?.word).join(' → ')
  const before = { agreementStatus: room.agreementStatus, vacantSince: room.vacantSince }
  writeLog(w, 'room', `${reason}：${change}`, room.id, { agreementStatus, before })
  w.put('RentHousing', room.id, { agreementStatus, vacantSince: agreementStatus === vacant ? w.today : '' })
}

/**
 * Undoes a change of a room's letting status. If the room is vacant again, its days of vacancy count from before the
 * change.
 */
export function restoreRoomStatus(w: World, id: unknown, agreementStatus: number, reason: string) {
  const changes = w.fold('Log', 'topic', 'room', changesByRoom).get(String(id))
  const taken = changes?.findLast(({ before }) => before?.agreementStatus === vacant)
  const isVacant = w.get('RentHousing', id)?.agreementStatus === vacant
  setRoomStatus(w, id, agreementStatus, reason)
  if (agreementStatus === vacant && taken && !isVacant)
    w.put('RentHousing', id, { vacantSince: taken.before.vacantSince })
}

/** Gives a room to another owner, or to none. Only edits of the room itself write its owner without this. */
export function setRoomOwner(w: World, id: unknown, tenantOwnerId: string | undefined) {
  const room = w.need('RentHousing', id)
  if ((room.tenantOwnerId || '') === (tenantOwnerId || '')) return
  const change = [room.tenantOwnerId, tenantOwnerId].map((owner) => w.get('RentOwner', owner)?.name ?? '无').join(' → ')
  writeLog(w, 'room', `更换业主：${change}`, room.id)
  w.put('RentHousing', room.id, { tenantOwnerId })
}

/** The changes of letting status by room, from the log. */
const changesByRoom = (entries: readonly Doc[]) => {
  const changes = new Map<string, Doc[]>()
  for (const entry of entries) if (isGiven(entry.agreementStatus)) ensureList(changes, entry.homeId).push(entry)
  return changes
}
/** Whether a room was vacant at the end of a day. */
export function wasVacant(w: Records, { id, agreementStatus }: Doc, day: string) {
  const changes = w.fold('Log', 'topic', 'room', changesByRoom).get(id)
  const last = changes?.findLast(({ createTime }) => createTime.slice(0, 10) <= day)
  const first = changes?.[0]?.before?.agreementStatus ?? vacant
  return (changes ? (last?.agreementStatus ?? first) : agreementStatus) === vacant
}

const nameInBuilding = ({ buildUnitName, noPrefix, houseNo }: Doc) => [buildUnitName, noPrefix, houseNo].join('')

/** The units of each building of an estate, with those of deleted rooms. */
function allUnits(rooms: readonly Doc[]) {
  const buildings = new Map<string, Set<string>>()
  for (const { buildingNo = '', unitNo = '' } of rooms)
    buildings.set(buildingNo, (buildings.get(buildingNo) ?? new Set()).add(unitNo))
  return buildings
}
const unitsInUse = (rooms: readonly Doc[]) => allUnits(rooms.filter(inUse))

/**
 * The short name of a room: 东城1202. Since numbers repeat, it includes the building if the estate has several, unless
 * the prefix names it, and the unit if the building has several. For deleted rooms, other deleted ones count, too.
 */
export function shortName(w: Records, room: Doc) {
  const { fkBuildingId, noPrefix = '', buildingNo = '', unitNo = '', houseNo } = room
  const buildings = w.fold('RentHousing', 'fkBuildingId', fkBuildingId, inUse(room) ? unitsInUse : allUnits)
  const place = [buildings.size > 1 && buildingNo, (buildings.get(buildingNo)?.size ?? 0) > 1 && unitNo]
  return [noPrefix, ...place.filter((part) => part && !noPrefix.includes(part)), houseNo].join('')
}

/** The full name of a room: 东城国际广场3栋2单元A1202 */
export const roomName = (w: Records, room: Doc) =>
  `${w.get('RentBuilding', room.fkBuildingId)?.name ?? ''}${nameInBuilding(room)}`

/** The address of a room, with its building's district. */
export const roomAddress = (w: Records, { fkBuildingId, areaName, address }: Doc) =>
  wholeAddress(w.get('RentBuilding', fkBuildingId)?.areaName || areaName, address)

/**
 * The short names of rooms, or of a contract's rooms, as text. Deleted rooms are left out. Rooms that are now in another
 * team have no id, but their contracts keep the names.
 */
export const roomNames = (w: Records, rooms: readonly (string | ContractRoom)[]) =>
  rooms
    .flatMap((room) => {
      if (typeof room !== 'string' && !room.fkHousingId) return room.fkHousingName
      const found = w.get('RentHousing', typeof room === 'string' ? room : room.fkHousingId)
      return found ? shortName(w, found) : []
    })
    .join(',')

/**
 * The shares of owners' rooms in a room for letting. The team's own rooms have none, even if such shares are still
 * stored.
 */
export const sharesOf = (room: Doc): RoomShare[] =>
  inUse(room) && Number(room.source) === 2 ? (room.sizesFormList ?? []) : []

/** The rooms for letting with a share of each owner's room. */
const sharingByRoom = (rooms: readonly Doc[]) => {
  const takers = new Map<string, { room: Doc; size: RoomShare['tenantSize'] }[]>()
  for (const room of rooms)
    for (const { ownerHousingId, tenantSize: size } of sharesOf(room))
      ensureList(takers, ownerHousingId).push({ room, size })
  return takers
}
export const roomsSharing = (w: Records, { id }: Doc) =>
  w.fold('RentHousing', 'type', forLetting, sharingByRoom).get(id) ?? []

/** The last day on which the team rents all owners' rooms behind a room for letting; undefined if there are none. */
export function ownersContractEnd(w: Records, room: Doc): string | undefined {
  const ends = sharesOf(room).flatMap(({ ownerHousingId }) => {
    const contracts = contractsWithRoom(w, 'RentContract', ownerHousingId)
    return contracts.map(lastDay).sort().at(-1) ?? []
  })
  return ends.sort()[0]
}

export const freeArea = (w: Records, room: Doc) =>
  minus(room.houseSize, sum(roomsSharing(w, room).map(({ size }) => size)))

const contractsByRoom = (contracts: readonly Contract[]) => {
  const naming = new Map<string, Contract[]>()
  for (const contract of contracts)
    for (const { fkHousingId } of contract.housingFormList) ensureList(naming, String(fkHousingId)).push(contract)
  return naming
}
const { draft, locked, ended } = contractStates

type ContractKind = 'RentAgreement' | 'RentContract'

/** All contracts with a room, including ended ones. */
export const contractsWithRoom = (w: Records, kind: ContractKind, roomId: unknown): Contract[] =>
  [draft, locked, ended].flatMap((status) => w.fold(kind, 'status', status, contractsByRoom).get(String(roomId)) ?? [])

/** The drafts and current contracts with a room. */
export const unendedContracts = (w: Records, kind: ContractKind, roomId: unknown): Contract[] =>
  [draft, locked].flatMap((status) => w.fold(kind, 'status', status, contractsByRoom).get(String(roomId)) ?? [])

/** The first day on which the team rents all owners' rooms behind a room for letting; undefined if there are none. */
const ownersContractBegin = (w: World, room: Doc) =>
  sharesOf(room)
    .flatMap(({ ownerHousingId }) => {
      const begun = contractsWithRoom(w, 'RentContract', ownerHousingId).filter((one) => one.begDate <= lastDay(one))
      return begun.map(({ begDate }) => begDate).sort()[0] ?? []
    })
    .sort()
    .at(-1)

/**
 * The day since which a vacant room has stood empty: that on which its last tenant left, since the end of a lease may be
 * entered later or corrected. A room that was never let is often entered before its first owner's contract begins.
 */
export function emptySince(w: World, room: Doc): string {
  const { id, vacantSince } = room
  const left = contractsWithRoom(w, 'RentAgreement', id).map(({ begDate, abortDate, vacated }) => {
    const day = vacated?.[id]?.slice(0, 10) || abortDate || vacantSince
    // a lease that ended before its beginning never had a tenant
    return day >= begDate ? day : ''
  })
  const last = left.sort().at(-1)
  if (last) return last <= w.today ? last : vacantSince
  const since = ownersContractBegin(w, room)
  if (!since || since <= vacantSince) return vacantSince
  return since <= w.today ? since : w.today
}

const sortByBeginning = (some: readonly Contract[]) => some.toSorted((a, b) => a.begDate.localeCompare(b.begDate))

/**
 * The locked contract with a room that began last, or else the next one to begin. It may have run out: until somebody
 * ends it, the tenant still lives there.
 */
export function lastBegunContract(w: World, kind: ContractKind, roomId: unknown): Contract | undefined {
  const signed = sortByBeginning(unendedContracts(w, kind, roomId).filter(({ status }) => status === locked))
  return signed.findLast(({ begDate }) => begDate <= w.today) ?? signed[0]
}

/** The lease of the tenant who lives in a room now. */
export function currentLease(w: World, roomId: unknown): Contract | undefined {
  const lease = lastBegunContract(w, 'RentAgreement', roomId)
  return lease && lease.begDate <= w.today ? lease : undefined
}

/**
 * The letting status of a room. If leases or drafts have it, the last one says what was agreed with its tenant. `without`
 * is the id of a lease or reservation that is being released.
 */
export function lettingStatus(w: Records, id: string, without?: string): number {
  const names = (one: Doc) => one.id !== without && one.housingIds.includes(id)
  if (w.by('PredetermineHome', 'status', reservationStates.open).some(names)) return reserved
  const last = sortByBeginning(unendedContracts(w, 'RentAgreement', id).filter((lease) => lease.id !== without)).at(-1)
  return last ? ([vacant, sublet, ending].find((one) => one === last.roomsLeft?.[id]) ?? rented) : vacant
}

/**
 * The leases of the tenant who lives in a room now, with renewals. If the tenant leaves, a renewal under another name is
 * the lease of the next one.
 */
function residentLeases(w: World, id: string): Contract[] {
  const current = currentLease(w, id)
  if (!current) return []
  const theirs: Contract[] = []
  for (const lease of sortByBeginning(unendedContracts(w, 'RentAgreement', id))) {
    const before = theirs.at(-1)
    const isLeft = before?.abortDate || before?.roomsLeft?.[id] === vacant
    const renews = before && lease.reletAgreementId === before.id && !isLeft
    if (before && !renews && lease.fkTenantId !== before.fkTenantId) {
      if (theirs.includes(current)) break
      theirs.length = 0
    }
    theirs.push(lease)
  }
  return theirs
}

/** Returns a message if a room's last lease isn't that of the tenant who lives there, who can't give notice then. */
export function residentFault(w: World, id: string) {
  const theirs = residentLeases(w, id)
  const last = sortByBeginning(unendedContracts(w, 'RentAgreement', id)).at(-1)
  if (!last || theirs.includes(last)) return
  return theirs.length ? '房源已签给下一位租客，请终止当前合约' : '合约未锁定或未开始，不需退租，可直接删除或终止'
}

/**
 * Stores what was agreed with the tenant of a room: that they sublet it, don't renew, or have left (`vacant`), or with
 * `let` that they stay.
 */
export function agreeWithTenant(w: World, id: string, status: number, reason: string) {
  const [leases, left] =
    status === rented ? [unendedContracts(w, 'RentAgreement', id)] : [residentLeases(w, id), status]
  for (const { id: lease, roomsLeft } of leases)
    if (roomsLeft?.[id] !== left) w.put('RentAgreement', lease, { roomsLeft: { ...roomsLeft, [id]: left } })
  setRoomStatus(w, id, lettingStatus(w, id), reason)
}

export const hasContract = (w: Records, kind: ContractKind, roomId: unknown) =>
  unendedContracts(w, kind, roomId).length > 0

export const hasRoom = (rooms: readonly ContractRoom[], roomId: unknown) =>
  rooms.some(({ fkHousingId }) => String(fkHousingId) === String(roomId))

/**
 * Whether the next contract for a room may be signed, since the end of the current one is fixed or past. Only leases can
 * be marked as not to be renewed.
 */
export function becomesFree(w: World, { id, agreementStatus }: Doc, kind: ContractKind = 'RentAgreement') {
  const contracts = unendedContracts(w, kind, id)
  const isEnding = kind === 'RentAgreement' && agreementStatus === ending
  const ends = ({ abortDate, endDate }: Contract) => isEnding || abortDate || endDate < w.today
  return contracts.length > 0 && contracts.every((contract) => contract.status === locked && ends(contract))
}

/** Whether a room has free days before a lease that begins later. */
function isFreeBefore(w: World, id: unknown) {
  // ended ones, too, since a lease that ended today still has this day
  const leases = contractsWithRoom(w, 'RentAgreement', id)
  return unendedContracts(w, 'RentAgreement', id).some(({ begDate }) => {
    const before = addDays(begDate, -1)
    return before >= w.today && !leases.some((lease) => lease.begDate <= before && lastDay(lease) >= before)
  })
}

/** Like `isFreeBefore`, but false while somebody has the room. */
export const isBookedAhead = (w: World, id: unknown) =>
  isFreeBefore(w, id) && unendedContracts(w, 'RentAgreement', id).every(({ begDate }) => begDate > w.today)

type Offer = [type: number, offered?: (room: Doc, w: World, query: Record<string, any>) => boolean]

/** The rooms that a form offers, by `optionUseFlag`. */
const offers: Record<string, Offer> = {
  1: [
    forLetting,
    (room, w, query) =>
      !isGiven(query.fkCompanyId) ||
      [vacant, reserved].includes(room.agreementStatus) ||
      becomesFree(w, room) ||
      isFreeBefore(w, room.id),
  ],
  2: [owned, (room, w) => !hasContract(w, 'RentContract', room.id) || becomesFree(w, room, 'RentContract')],
  4: [owned, (room, w) => freeArea(w, room) > 0],
  5: [forLetting, (room) => room.agreementStatus !== rented],
  6: [forLetting],
  7: [forLetting],
  8: [owned],
}

/** The letting states that a figure counts, by `staticType`. Sublet and ending rooms seek a tenant, too. */
const figureStates: Record<string, readonly number[]> = { 10: [vacant, sublet, ending], 20: [reserved], 40: [rented] }

const { compare: compareNumberedNames } = new Intl.Collator('zh', { numeric: true })
const sortRooms = (rooms: readonly Doc[]) =>
  rooms
    .filter(inUse)
    .map((room) => ({ room, name: nameInBuilding(room) }))
    .sort((a, b) => compareNumberedNames(a.name, b.name))

/**
 * The rooms that match a query, by building and name. With a `type` these are all; without one those that a form
 * offers, with the free area as `houseSize`.
 */
export function selectRooms(w: World, query: Record<string, any>): Doc[] {
  const [type, offered]: Offer = isGiven(query.type)
    ? [Number(query.type)]
    : (offers[query.optionUseFlag] ?? offers[1]!)
  const text = searchText(query)
  const wanted = ['fkCompanyId', 'fkDictId', 'tenantOwnerId', 'agreementStatus'].filter((key) => isGiven(query[key]))
  const counted = figureStates[query.staticType]
  const buildings = isGiven(query.fkBuildingId)
    ? [w.get('RentBuilding', query.fkBuildingId)].filter((building) => !!building)
    : w.all('RentBuilding').sort((a, b) => compareNumberedNames(a.name, b.name))
  const found = buildings.flatMap(({ id, name }) =>
    w
      .fold('RentHousing', 'fkBuildingId', id, sortRooms)
      .filter((one) => !text || isFound([`${name}${one.name}`, shortName(w, one.room)], text))
      .map(({ room }) => room)
      .filter(
        (room) =>
          room.type === type &&
          wanted.every((key) => String(room[key] ?? '') === String(query[key])) &&
          (!counted || counted.includes(room.agreementStatus)) &&
          (!offered || offered(room, w, query)),
      ),
  )
  return String(query.optionUseFlag) === '4' ? found.map((room) => ({ ...room, houseSize: freeArea(w, room) })) : found
}

/** Whether a room existed at the end of a day, even if it was deleted later. */
const existed = ({ createTime, status, removedOn }: Doc, day: string) =>
  createTime.slice(0, 10) <= day && (inUse({ status }) || String(removedOn) > day)

/** The rooms for letting at the end of a day, each as it was then. */
export const roomsOn = (w: Records, day: string, query: Record<string, any>, counts = existed): Doc[] =>
  w
    .by('RentHousing', 'type', forLetting)
    .filter((room) => counts(room, day))
    .map((room) => asOf(room, day))
    .filter((room) =>
      (['fkCompanyId', 'fkBuildingId'] as const).every(
        (key) => !isGiven(query[key]) || room[key] === String(query[key]),
      ),
    )

/**
 * Like `roomsOn`, but with rooms that were entered later, since they are often entered after their first rent. Of those
 * that were deleted since, only let ones count: others may have been mistakes.
 */
export const allRoomsOn = (w: Records, day: string, query: Record<string, any>) =>
  roomsOn(w, day, query, (room) => {
    const wasLet = () => contractsWithRoom(w, 'RentAgreement', room.id).length > 0
    return inUse(room) || existed(room, day) || ((room.removedOn ?? '') > day && wasLet())
  })

export const totalArea = (rooms: readonly Doc[]) => sum(rooms.map(({ houseSize }) => houseSize))

/** The summary of all rooms, with the list behind each figure. */
export const roomFigures = (w: World) =>
  (
    [
      ['one', '总房源', 30],
      ['two', '可租房源', 10],
      ['three', '预定房源', 20],
      ['four', '已租房源', 40],
    ] as const
  ).map(([key, title, staticType]) => ({
    key,
    title,
    rooms: selectRooms(w, { type: forLetting, staticType }),
    link: `/pagesB/pannel/house/index?title=${title}&staticType=${staticType}`,
  }))
