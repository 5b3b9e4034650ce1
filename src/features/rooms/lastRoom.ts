import { phoneStorage } from '@/platform/storage'
import type { RentBuilding } from '@/records/building'
import type { RentHousing } from '@/records/room'

/** Fields that rooms added in a row usually share, unlike number, floor, area and pictures. */
const sharedFields: readonly (keyof RentHousing)[] = [
  'source',
  'fkBuildingId',
  'fkBuildingName',
  'address',
  'areaName',
  'noPrefix',
  'fkCompanyId',
  'fkCompanyName',
  'fkDictId',
  'fkDictName',
  'tenantOwnerId',
  'tenantOwnerName',
  'buildingNo',
  'unitNo',
  'buildUnitName',
  'propertyRate',
  'waterRate',
  'electricRate',
  'purpose',
  'decoration',
  'orientation',
  'refPrice',
]

/** The shared fields that apply only within the same building. */
const perBuildingFields: readonly string[] = [
  'buildingNo',
  'unitNo',
  'buildUnitName',
  'refPrice',
  'propertyRate',
  'waterRate',
  'electricRate',
]

/** the last added room of each kind, with its team */
const lastRooms = new Map<number, { team?: string; fields: Partial<RentHousing> }>()
const teamId = () => phoneStorage.houseUserInfo?.enterpriseId

export const rememberRoom = (type: number, room: RentHousing) =>
  lastRooms.set(type, { team: teamId(), fields: Object.fromEntries(sharedFields.map((field) => [field, room[field]])) })

/** Forgets the last rooms of a building that was deleted or changed, such as its address. */
export function forgetBuilding(id?: string) {
  for (const [type, { fields }] of lastRooms) if (fields.fkBuildingId === id) lastRooms.delete(type)
}

/** Presets for the next room, as far as they apply to its building. */
export function nextRoomPresets(type: number, buildingId?: string): Partial<RentHousing> {
  const before = lastRooms.get(type)
  if (!before || before.team !== teamId()) return {}
  const elsewhere = buildingId && buildingId !== before.fields.fkBuildingId
  return Object.fromEntries(
    Object.entries(before.fields).filter(([field]) => !elsewhere || !perBuildingFields.includes(field)),
  )
}

/** Returns empty values for the fields that suit only the former building, when a new room gets another one. */
export const clearedBuildingFields = (
  { id, fkBuildingId }: RentHousing,
  building: RentBuilding,
): Partial<RentHousing> =>
  !id && fkBuildingId && fkBuildingId !== building.id
    ? Object.fromEntries(perBuildingFields.map((field) => [field, '']))
    : {}
