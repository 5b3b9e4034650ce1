import { stored } from '@/platform/storage'
import type { RentHousing } from '@/records/room'

/** What rooms mostly share that are added one after the other. Number, floor, area and pictures each has of its own. */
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
  'payType',
  'signPeriod',
]

/** the room of each kind that was added last, and the team that it belongs to */
const last = new Map<number, { team?: string; fields: Partial<RentHousing> }>()
const team = () => stored.houseUserInfo?.enterpriseId

export const keepLast = (type: number, room: RentHousing) =>
  last.set(type, { team: team(), fields: Object.fromEntries(shared.map((field) => [field, room[field]])) })

/** What the next room begins with. */
export function likeLast(type: number): Partial<RentHousing> {
  const before = last.get(type)
  return before?.team === team() ? { ...before?.fields } : {}
}
