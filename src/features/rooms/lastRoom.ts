import { stored } from '@/platform/storage'
import type { RentBuilding } from '@/records/building'
import type { RentHousing } from '@/records/room'

/** Fields that rooms added in a row usually share, unlike number, floor, area and pictures. */
const shared: readonly (keyof RentHousing)[] = [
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
const ofBuilding: readonly string[] = [
  'buildingNo',
  'unitNo',
  'buildUnitName',
  'refPrice',
  'propertyRate',
  'waterRate',
  'electricRate',
]

/** the last added room of each kind, with its team */
const last = new Map<number, { team?: string; fields: Partial<RentHousing> }>()
const team = () => stored.houseUserInfo?.enterpriseId

export const keepLast = (type: number, room: RentHousing) =>
  last.set(type, { team: team(), fields: Object.fromEntries(shared.map((field) => [field, room[field]])) })

/** Forgets the last rooms of a building that was deleted or changed, such as its address. */
export function forgetBuilding(id?: string) {
  for (const [type, { fields }] of last) if (fields.fkBuildingId === id) last.delete(type)
}

/** Presets for the next room, as far as they apply to its building. */
export function likeLast(type: number, buildingId?: string): Partial<RentHousing> {
  const before = last.get(type)
  if (!before || before.team !== team()) return {}
  const elsewhere = buildingId && buildingId !== before.fields.fkBuildingId
  return Object.fromEntries(
    Object.entries(before.fields).filter(([field]) => !elsewhere || !ofBuilding.includes(field)),
  )
}

/** A new room takes nothing into another building that holds in the one alone which the form began with. */
export const leftBehind = ({ id, fkBuildingId }: RentHousing, building: RentBuilding): Partial<RentHousing> =>
  !id && fkBuildingId && fkBuildingId !== building.id ? Object.fromEntries(ofBuilding.map((field) => [field, ''])) : {}
