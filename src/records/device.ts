import type { Amount } from '@/utils/money'

/** by `typeId` */
export const deviceTypes = { electricity: 1, water: 2, access: 3 } as const
export const deviceTypeNames: Record<number, string> = { 1: '电表', 2: '水表', 3: '门禁' }

/** by `type`: devices that open a door, and the speaker beside them */
export const accessTypes = { controller: 1, face: 2, lock: 3, wifiLock: 4, speaker: 5 } as const
export const accessTypeNames: Record<number, string> = {
  1: '4g扫码',
  2: 'wifi人脸',
  3: '4g门锁',
  4: 'wifi门锁',
  5: '云喇叭',
}

/** Some lists call the serial number `sn` or `device`, others `deviceId`. */
interface Device {
  id: string
  typeId?: number
  typeName?: string
  deviceName?: string
  deviceId?: string
  /** value in yuan */
  money?: Amount
  /** 1 online, 0 offline */
  status?: number | string
  networkState?: number
  /** strength of its signal */
  rssi?: number
  /** true if the device isn't connected: its state is unknown and commands don't reach it */
  unreached?: boolean
  /** a warning about keys and cards that still open the door after the device is removed from its room */
  staysOpen?: string
  /** a warning about keys, cards and codes issued before it had a room, which will open that room */
  opensAlready?: string
  /** the room that it is bound to */
  fkHousingId?: string
  fkHouseName?: string
}
export interface AccessDevice extends Device {
  name?: string
  sn?: string
  type?: number | string
  /** 3: recognises faces */
  source?: number
  /** the latest opening */
  openLog?: string
  /** of a lock: 0 stays open, 1 closes by itself */
  nonc?: number | string
  settings?: DoorSettings
  /** enrolled cards, codes and faces, which a replacement device would lack */
  enrolled?: string
  /** tenants of its room, for members who issue keys */
  tenants?: TenantDays[]
}
/**
 * A current or future tenant of a room, with the first and last day. A day is empty if the lease has begun, or has no
 * known end.
 */
export interface TenantDays {
  name: string
  start: string
  end: string
  /** the day on which they move out, if that is known; the end of the lease alone doesn't count */
  leaves: string
}

/** Whether a user picked this time: preset times have seconds, picked ones don't. */
export const isPickedTime = (time = '') => time.length === 'YYYY-MM-DD HH:mm'.length
const toMinute = (time: string) => time.slice(0, 'YYYY-MM-DD HH:mm'.length)
/** Whether an end equals the preset one, even if the user has opened the picker. */
export const isPresetEnd = ({ end }: TenantDays, until: string) => Boolean(end) && toMinute(end) === toMinute(until)

/**
 * The tenant to whom a key, card or code belongs, by its start and end. Picked times that reach beyond the stay of a
 * tenant who leaves belong to nobody, such as the painter's. If the start was left as preset, the end may decide.
 */
export function tenantByTimes<Days extends TenantDays>(
  tenants: readonly Days[],
  start = '',
  end = '',
): Days | undefined {
  const livingOn = (time: string) =>
    tenants.findLast(
      ({ start: from, end: last, leaves }) =>
        toMinute(from) <= toMinute(time) && (leaves ? end <= leaves : !last || start <= last),
    )
  return (
    tenants.find((one) => isPresetEnd(one, end)) ??
    livingOn(start) ??
    (isPickedTime(start) ? undefined : livingOn(end)) ??
    (isPickedTime(end) ? undefined : tenants.findLast(({ start: from }) => from <= end))
  )
}

/** shown in place of data that only the manufacturer's platform has */
export const platformFault = '设备平台未接入'

/** The serial number in one spelling, however it was typed. */
export const serialOf = ({ sn }: Record<string, any>) =>
  String(sn ?? '')
    .trim()
    .toUpperCase()

/** The settings of a controller, under the names of its platform. */
export interface DoorSettings {
  distance?: number | string
  lockName?: string
  isShare?: boolean
  isManager?: boolean
  isManager1?: boolean
  /** false: switched off */
  isManage2?: boolean
}

/** Whether a lock is set to stay open. */
export const isHeldOpen = ({ nonc }: Record<string, any>) => String(nonc) === '0'
export const isSwitchedOff = ({ settings }: AccessDevice) => settings?.isManage2 === false
/** the names of `switchState` 0 and 1: a water meter has a valve */
export const switchStateNames = ({ typeId }: MeterDevice) =>
  Number(typeId) === deviceTypes.water ? (['已关阀', '已开阀'] as const) : (['已断闸', '已合闸'] as const)
/** such as "stays open"; empty for a usual state */
export const unusualState = (device: AccessDevice & MeterDevice) =>
  isHeldOpen(device)
    ? '常开'
    : isSwitchedOff(device)
      ? '已停用'
      : device.switchState === 0
        ? switchStateNames(device)[0]
        : ''

export const doorCodeFormat = { most: 10, pattern: /^\d{4,10}$/, fault: '密码应为4至10位数字' }

export interface MeterDevice extends Device {
  name?: string
  device?: string
  deviceType?: number
  isEnable?: number
  /** the reading, the last two of its eight digits being decimals */
  battery?: string
  /** paid in advance, in yuan */
  balance?: Amount
  /** 0: switched off */
  switchState?: number
}

/** A meter's reading in the format of its counter, 001286.45, and its unit. */
export const meterReading = (digits?: string | null) => (digits?.slice(1) ? digits : '00000000').replace(/(?=..$)/, '.')
export const meterUnit = ({ typeId }: MeterDevice) => (Number(typeId) === deviceTypes.electricity ? 'kwh' : '吨')

/** A meter's answer to a query. */
export interface MeterState {
  factory?: string
  voltage?: Amount
  currents?: Amount
  power?: Amount
  battery?: string
  networkState?: number
  switchState?: number
}

export interface DeviceGroup {
  type: number
  typeName: string
  listSize?: number
  itemList?: (AccessDevice & MeterDevice)[]
  itmeListBuild?: { buildName?: string; dataList: (AccessDevice & MeterDevice)[] }[]
}

/** A person's key to a door, requested (`status` 0) or issued (1). */
export interface DoorKey {
  id: string
  sn: string
  name?: string
  phone?: string
  owner?: string
  starttime?: string
  endtime?: string
  isShare?: boolean
  isManager?: boolean
  /** how often it may be shared, and used; 0 is unlimited */
  shareNum?: Amount
  openNum?: Amount
  isAudit?: boolean
  notes?: string
  status?: number
  /** true if it was sent as a link that can still be accepted */
  isSent?: boolean
}

export interface DoorCard {
  id?: string
  sn?: string
  cardsn?: string
  cardholder?: string
  startTime?: string
  endtime?: string
  notes?: string
}

export interface TerminalFace {
  id: string
  sn: string
  name?: string
  phone?: string
  img?: string
  /** 0: for good */
  type?: number
  startTime?: string
  endTime?: string
}
