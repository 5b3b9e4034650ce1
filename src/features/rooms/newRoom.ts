import type { RentBuilding } from '@/records/building'
import type { RentHousing } from '@/records/room'
import { countRooms } from './grid'

/** The room type that forms begin with. */
export const officeType = { fkDictId: '1517049991847067654', fkDictName: '写字楼' }

export const newRoom = (): RentHousing => ({
  source: '2',
  layerFormList: [],
  sizesFormList: [],
  goodsFormList: [],
  batchAddFlag: 0,
  decoration: 0,
  topImg: '',
  layerNo: '',
  layerTotal: '',
  buildUnitName: '',
  buildingType: '',
  spacerNo: '',
  stationNo: '',
  housingNum: 0,
  ...officeType,
  purpose: '1',
})

export function replaceFields(form: RentHousing, room: RentHousing) {
  for (const key of Object.keys(form)) delete form[key as keyof RentHousing]
  Object.assign(form, room)
}

/** Clears the floor and the rooms. The form then makes a single room, unless `batchAddFlag` is set. */
export const emptyFloorFields = (): Partial<RentHousing> => ({
  batchAddFlag: 0,
  floorRoomName: '',
  floorRoom: 0,
  buildingType: '',
  layerNo: '',
  layerTotal: '',
  layerFormList: [],
  housingNum: 0,
  showAllRoom: '',
})

export const filledFields = (fields: Partial<RentHousing>) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as Partial<RentHousing>

/** The fields that a room takes from its building. */
export const buildingFields = (building: RentBuilding): Partial<RentHousing> => ({
  ...filledFields({
    fkBuildingId: building.id,
    fkBuildingName: building.name,
    address: building.address,
    areaName: building.areaName,
    noPrefix: building.simpleName,
  }),
  propertyRate: building.propertyRate || '',
  waterRate: building.waterRate || '',
  electricRate: building.electricRate || '',
})

/** The faults of a room in both one-page forms, once its building is known. */
export function roomFaults(room: RentHousing) {
  const batch = Number(room.batchAddFlag) === 1
  return [
    !room.fkCompanyId && '请选择所属公司',
    !room.fkDictName && '请选择房源类型',
    !room.buildUnitName && '请选择楼栋单元',
    !room.buildingType && (batch ? '请选择房间信息' : '请选择楼层信息'),
    batch && !room.housingNum && '请选择批量新增的房间',
    !room.noPrefix && '请输入房源前缀',
    !batch && !room.houseNo && '请输入房源编号',
    !room.houseSize && '请输入房源面积',
    !room.orientation && '请选择房源朝向',
  ]
}

/** Adds the number of rooms that the service creates. */
export const withRoomCount = (room: RentHousing): RentHousing => ({
  ...room,
  batchAddFlag: room.batchAddFlag || 0,
  housingNum: Number(room.batchAddFlag) === 1 ? countRooms(room.layerFormList) : 1,
})
