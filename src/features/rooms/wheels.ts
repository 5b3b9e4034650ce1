import type { RentHousing } from '@/records/room'
import { numbersUpTo } from './grid'

/** The choices in the wheels of the room forms. Rooms store their texts. */
const access = ['电梯', '楼梯']
const totals = numbersUpTo(100).map((floors) => `共${floors}楼`)

export const unitWheel = [
  numbersUpTo(500).map((number) => `${number}栋`),
  numbersUpTo(50).map((number) => `${number}单元`),
]
export const floorWheel = [access, numbersUpTo(100).map((floor) => `第${floor}楼`), totals]
export const batchWheel = [access, totals, numbersUpTo(100).map((rooms) => `每楼${rooms}间`)]
export const officeWheel = [
  numbersUpTo(100).map((number) => `${number - 1}隔段`),
  numbersUpTo(100).map((number) => `${number}工位`),
]
export const homeWheel = ['室', '厅', '卫'].map((kind) => numbersUpTo(10).map((number) => `${number}${kind}`))

/** 共10楼 → 10 */
export const numberIn = (text: string | undefined) => Number(/\d+/.exec(text ?? '')?.[0] ?? 0)

export const floorFault = ([, floor, total]: readonly string[]) =>
  numberIn(floor) > numberIn(total) ? '当前楼层应不能超过总楼层' : undefined

/** The fields that a choice sets, and the values at which its wheel opens. */
export const unitFields = ([buildingNo, unitNo]: readonly string[]) => ({
  buildingNo,
  unitNo,
  buildUnitName: `${buildingNo}${unitNo}`,
})
export const floorFields = ([buildingType, floor, layerTotal]: readonly string[]) => ({
  buildingType,
  layerNo: floor!.slice(1),
  layerTotal,
})

/** The layout that belongs to a room's use. Uses other than office and home have none. */
export const layoutOf = ({ purpose, ...room }: RentHousing) => {
  const [office, home] = [
    [room.spacerNo, room.stationNo],
    [room.roomNo, room.officeNo, room.toiletNo],
  ]
  return { 1: office, 2: home }[Number(purpose || 1)] ?? []
}
/** The use follows from the type of the room. Another use clears the layout. */
export function purposeFields(type: string, { purpose }: RentHousing): Partial<RentHousing> {
  const use = type === '写字楼' ? '1' : /住宅|公寓/.test(type) ? '2' : '3'
  return String(purpose || 1) === use ? {} : { ...noLayout, purpose: use }
}
export const noLayout = { spacerNo: '', stationNo: '', roomNo: '', officeNo: '', toiletNo: '', houseHxType: '' }
