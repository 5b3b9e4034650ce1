import { leaseApi } from '@/api/leaseApi'
import type { Room } from '@/features/select/room'
import { roomTypes, type RentHousing, type RoomShare } from '@/records/room'
import { decimal, sum } from '@/utils/money'
import { successfulAnswer } from '@/utils/successfulAnswer'
import { nextRoomPresets } from './lastRoom'
import { replaceFields, filledFields } from './newRoom'

/** The fields for the owners' rooms that make up a room for letting, with the areas that it takes of them. */
export const shareFields = (sizesFormList: RoomShare[]): Partial<RentHousing> => ({
  sizesFormList,
  showHouseName: sizesFormList.map(({ fkHousingName }) => fkHousingName).join(),
  showHouseSize: sizesFormList.length ? decimal(sum(sizesFormList.map(({ tenantSize }) => tenantSize))).toFixed(2) : '',
})

/** Adds owners' rooms, at first with their whole area. Rooms that were there before keep what was typed. */
export function addOwnerRooms(shares: readonly RoomShare[], rooms: readonly Room[]): RoomShare[] {
  const known = new Set(shares.map(({ id }) => id))
  const added = rooms.filter(({ id }) => !known.has(id))
  return [
    ...shares,
    ...added.map(({ id, houseNo = '', houseSize = '' }) => ({
      ownerHousingId: id,
      id,
      fkHousingName: houseNo,
      ownerSize: houseSize,
      tenantSize: houseSize,
    })),
  ]
}

/** Fills in a room made of owners' rooms from the first of them, which it mostly resembles. */
export async function fillFromFirstRoom(form: RentHousing) {
  const first = form.sizesFormList?.[0]
  const answer = first && (await successfulAnswer(leaseApi.detailHouse<RentHousing>({ reqId: first.id })))
  if (!answer || first.id !== form.sizesFormList?.[0]?.id) return
  const { source, sizesFormList, showHouseName, showHouseSize } = form
  const { id: _, ...room } = answer.data
  const like = { ...room, ...nextRoomPresets(roomTypes.forLetting, room.fkBuildingId), ...filledFields(room) }
  replaceFields(form, { ...like, batchAddFlag: 0, source, sizesFormList, showHouseName, showHouseSize })
}
