/** The letting states of a room, by `agreementStatus`: name and colour. */
export const roomStateNames = [
  { word: '空置', tone: 'green' },
  { word: '出租', tone: 'blue' },
  { word: '预定', tone: 'orange' },
  { word: '转租', tone: 'violet' },
  { word: '不续租', tone: 'red' },
] as const
export const roomStates = { vacant: 0, let: 1, reserved: 2, sublet: 3, ending: 4 } as const

/** An owner's room comes with an owner contract; a room for letting is the team's own, or made of owners' rooms. */
export const roomTypes = { owned: 1, forLetting: 2 } as const
export const roomSources = [
  { id: '1', name: '自营' },
  { id: '2', name: '包租' },
  { id: '3', name: '托管' },
]

export const decorationGrades = [
  { id: '0', name: '清水房' },
  { id: '1', name: '简装' },
  { id: '2', name: '精装' },
  { id: '3', name: '其他' },
]
export const orientations = ['正东', '正南', '正西', '正北', '东北', '东南', '西北', '西南']

/** An item of a room's inventory. */
export interface RoomGoods {
  fkGoodsId: string
  fkGoodsName: string
  fkGoodsNum?: number | string
  fkGoodsPrice?: number | string
}

/** The area that a room for letting takes of an owner's room. */
export interface RoomShare {
  ownerHousingId: string
  id: string
  fkHousingName: string
  /** free area of the owner's room */
  ownerSize?: number | string
  tenantSize: number | string
}

/** The room numbers of one floor, for creating rooms in a batch. */
export interface RoomFloor {
  layerNo: string
  houseNoList: string[]
}

export interface RentHousing {
  revision?: string
  id?: string
  /** one of `roomTypes` */
  type?: number
  source: number | string
  sourceDesc?: string
  status?: number
  statusDesc?: string
  /** a place in `roomStateNames` */
  agreementStatus?: number
  agreementStatusDesc?: string
  /** days of vacancy */
  dayByCacancy?: number
  /** 0: no contract names the room */
  agreementContractStatus?: number
  agreementContractStatusDesc?: string

  fkBuildingId?: string
  fkBuildingName?: string
  address?: string
  areaName?: string
  fkCompanyId?: string
  fkCompanyName?: string
  tenantOwnerId?: string
  tenantOwnerName?: string
  fkDictId?: string
  fkDictName?: string

  /** 3栋, 2单元, 3栋2单元 */
  buildingNo?: string
  unitNo?: string
  buildUnitName?: string
  /** 电梯 or 楼梯 */
  buildingType?: string
  /** 5楼, 共10楼 */
  layerNo?: string
  layerTotal?: string
  noPrefix?: string
  houseNo?: string
  /** the short name in lists: 东城1202 */
  simpleName?: string
  /** the whole name, from the building to the number */
  houseName?: string

  houseSize?: number | string
  refPrice?: number | string
  /** 1 办公, 2 住宅, 3 其他 */
  purpose?: number | string
  spacerNo?: string
  stationNo?: string
  roomNo?: string
  officeNo?: string
  toiletNo?: string
  houseHxType?: string
  /** one of `decorationGrades` */
  decoration?: number | string
  decorationDesc?: string
  orientation?: string
  payType?: string | null
  signPeriod?: string | null
  feature?: string
  memo?: string

  propertyRate?: number | string
  waterRate?: number | string
  electricRate?: number | string
  treatmentFee?: number | string
  gasFee?: number | string
  otherFee?: { name: string; fee: number | string }[]

  /** stored files, joined by commas */
  topImg?: string
  firstImg?: string
  videoUrl?: string | null
  /** the files that a change of pictures or videos has added and deleted */
  addedFiles?: string[]
  deletedFiles?: string[]
  propertyNum?: string
  propertyImg?: string

  goodsFormList?: RoomGoods[]
  sizesFormList?: RoomShare[]
  sourceModelList?: { id: string; name: string; size: number | string }[]

  /** 1: the form makes a room of each number in `layerFormList` */
  batchAddFlag?: number | string
  housingNum?: number
  layerFormList?: RoomFloor[]

  /** texts in forms: 每楼8间, 共24间, the numbers and the total area of owners' rooms */
  layerTotalNum?: number
  floorRoom?: number
  floorRoomName?: string
  selectUseFloor?: number[]
  quickUseFloor?: string
  totalHouse?: string
  showAllRoom?: string
  showHouseName?: string
  showHouseSize?: string
}

/** A room's short name as the service gives it; a planned room has only its number. */
export const shortName = ({
  simpleName,
  noPrefix,
  houseNo,
}: Pick<RentHousing, 'simpleName' | 'noPrefix' | 'houseNo'>) => simpleName ?? [noPrefix, houseNo].join('')
