import { contractStates, type ContractRoom } from '../../src/records/contract'
import { minus, sum } from '../../src/utils/money'
import { given, inUse, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { writeLog } from './log'

/** by `agreementStatus` */
export const roomStatuses = ['空置', '出租', '预定', '转租', '不续租']
const [vacant, rented, reserved] = [0, 1, 2]

/** Rooms change hands here and nowhere else, so that the log and the days of vacancy are always right. */
export function setRoomStatus(w: World, id: unknown, agreementStatus: number, reason: string) {
  const room = w.need('RentHousing', id, '房源不存在或已删除')
  if (room.agreementStatus === agreementStatus) return
  const change = `${roomStatuses[room.agreementStatus]} → ${roomStatuses[agreementStatus]}`
  writeLog(w, 'room', `${reason}：${change}`, room.id)
  w.put('RentHousing', room.id, { agreementStatus, vacantSince: agreementStatus === vacant ? w.today : '' })
}

/** The whole name, as people say it: 东城国际广场3栋2单元A1202 */
export const roomName = (w: Records, { fkBuildingId, buildUnitName, noPrefix, houseNo }: Doc) =>
  [w.get('RentBuilding', fkBuildingId)?.name, buildUnitName, noPrefix, houseNo].join('')

/** What of an owner's room no room for letting has taken yet. */
export const areaLeft = (w: Records, { id, houseSize }: Doc) =>
  minus(
    houseSize,
    sum(
      w
        .by('RentHousing', 'type', 2)
        .filter(inUse)
        .flatMap((room) => (room.sizesFormList as Share[] | undefined) ?? [])
        .filter((share) => share.ownerHousingId === id)
        .map((share) => share.tenantSize),
    ),
  )
export interface Share {
  ownerHousingId: string
  tenantSize: number | string
}

const owned = 1
const forLetting = 2
const anyRoom = () => true
type Offer = [type: number, offered: (room: Doc, w: World, query: Record<string, any>) => boolean]

/** Which rooms a form may choose from, by its `optionUseFlag`. */
const offers: Record<string, Offer> = {
  1: [
    forLetting,
    (room, _, { fkCompanyId }) => !given(fkCompanyId) || [vacant, reserved].includes(room.agreementStatus),
  ],
  2: [owned, (room, w) => !held(w, 'RentContract', room.id)],
  4: [owned, (room, w) => areaLeft(w, room) > 0],
  5: [forLetting, (room) => room.agreementStatus !== rented],
  6: [forLetting, anyRoom],
  7: [forLetting, anyRoom],
  8: [owned, anyRoom],
}

/** Whether a contract, draft or in force, holds a room. */
export const held = (
  w: Records,
  kind: 'RentAgreement' | 'RentContract',
  roomId: unknown,
  except: readonly unknown[] = [],
) =>
  w
    .all(kind)
    .filter(({ id, status }) => status !== contractStates.ended && !except.includes(id))
    .some(({ housingFormList }) => hasRoom(housingFormList, roomId))

export const hasRoom = (rooms: readonly ContractRoom[], roomId: unknown) =>
  rooms.some(({ fkHousingId }) => String(fkHousingId) === String(roomId))

const { compare } = new Intl.Collator('zh', { numeric: true })

/** The rooms that a form may choose from, in the order of their names. For 4 `houseSize` is the area that is left. */
export function rooms(w: World, query: Record<string, any>): Doc[] {
  const [type, offered] = offers[query.optionUseFlag] ?? offers[1]!
  const text = searchText(query)
  const wanted = ['fkCompanyId', 'fkBuildingId', 'tenantOwnerId'].filter((key) => given(query[key]))
  return w
    .by('RentHousing', 'type', type)
    .filter(
      (room) =>
        inUse(room) && wanted.every((key) => String(room[key] ?? '') === String(query[key])) && offered(room, w, query),
    )
    .map((room) => ({ room, name: roomName(w, room) }))
    .filter(({ name }) => name.includes(text))
    .sort((a, b) => compare(a.name, b.name))
    .map(({ room }) => (String(query.optionUseFlag) === '4' ? { ...room, houseSize: areaLeft(w, room) } : room))
}
