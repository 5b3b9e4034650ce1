import type { Amount } from '@/utils/money'

/** by `typeId` */
export const deviceTypes = { electricity: 1, water: 2, access: 3 } as const

/** What is bound to a room. Some lists call the serial `sn` or `device`, others `deviceId`. */
interface Device {
  id: string
  typeId?: number
  deviceName?: string
  deviceId?: string
  /** strength of its signal */
  rssi?: number
}
export interface AccessDevice extends Device {
  name?: string
  sn?: string
  /** 3: it knows faces */
  source?: number
  /** how it was opened last */
  openLog?: string
}
export interface MeterDevice extends Device {
  device?: string
  /** the reading, the last two of its eight digits being decimals */
  battery?: string
  /** paid in advance, in yuan */
  balance?: Amount
}

export interface DeviceGroup {
  type: number
  typeName: string
  listSize?: number
  itemList?: (AccessDevice & MeterDevice)[]
  itmeListBuild?: { buildName?: string; dataList: (AccessDevice & MeterDevice)[] }[]
}
