import type { Amount } from '@/utils/money'

/** by `typeId` */
export const deviceTypes = { electricity: 1, water: 2, access: 3 } as const
export const deviceTypeNames: Record<number, string> = { 1: '电表', 2: '水表', 3: '门禁' }

/** by `type`: what opens a door, and the speaker that stands beside it */
export const accessTypes = { controller: 1, face: 2, lock: 3, wifiLock: 4, speaker: 5 } as const
export const accessTypeNames: Record<number, string> = {
  1: '4g扫码',
  2: 'wifi人脸',
  3: '4g门锁',
  4: 'wifi门锁',
  5: '云喇叭',
}

/** Some lists call the serial `sn` or `device`, others `deviceId`. */
interface Device {
  id: string
  typeId?: number
  typeName?: string
  deviceName?: string
  deviceId?: string
  /** what it is worth, in yuan */
  money?: Amount
  /** 1 online, 0 offline */
  status?: number | string
  networkState?: number
  /** strength of its signal */
  rssi?: number
  /** nobody knows how it is, and no command gets to it */
  unreached?: boolean
  /** what goes on opening the door when the device is taken from its room */
  staysOpen?: string
  /** what opens it before it has a room, and will open that */
  opensAlready?: string
  /** the room that it is bound to */
  fkHousingId?: string
  fkHouseName?: string
}
export interface AccessDevice extends Device {
  name?: string
  sn?: string
  type?: number | string
  /** 3: it knows faces */
  source?: number
  /** how it was opened last */
  openLog?: string
  /** of a lock: 0 stays open, 1 closes by itself */
  nonc?: number | string
  settings?: DoorSettings
  /** what it knows people by, and a new one in its place would not */
  enrolled?: string
  /** of its room, for those who give keys */
  tenants?: TenantDays[]
}
/** Who has a room, or will, and the days that are theirs: empty where they have begun, or nothing ends them yet. */
export interface TenantDays {
  name: string
  start: string
  end: string
  /** when they leave, once that is known: not because their lease runs out */
  leaves: string
}

/** What the forms propose has seconds, and what people pick has none. */
export const isPicked = (time = '') => time.length === 'YYYY-MM-DD HH:mm'.length
const toMinute = (time: string) => time.slice(0, 'YYYY-MM-DD HH:mm'.length)
/** Whether an end was left as it was proposed, also by somebody who has looked at it. */
export const isProposed = ({ end }: TenantDays, until: string) => Boolean(end) && toMinute(end) === toMinute(until)

/**
 * For whom of those who have a room something opens it at some times; nobody's are those that somebody picked and that
 * reach beyond their days, such as the painter's when they have left. A beginning that was left as it was waits for those
 * in whose days the end lies.
 */
export function whoseTimes<Days extends TenantDays>(tenants: readonly Days[], start = '', end = ''): Days | undefined {
  const livingOn = (time: string) =>
    tenants.findLast(
      ({ start: from, end: last, leaves }) =>
        toMinute(from) <= toMinute(time) && (leaves ? end <= leaves : !last || start <= last),
    )
  return (
    tenants.find((one) => isProposed(one, end)) ??
    livingOn(start) ??
    (isPicked(start) ? undefined : livingOn(end)) ??
    (isPicked(end) ? undefined : tenants.findLast(({ start: from }) => from <= end))
  )
}

/** what stands in place of all that only the platform of a device's maker knows */
export const notReached = '设备平台未接入'

/** A serial is the same however it was typed. */
export const serialOf = ({ sn }: Record<string, any>) =>
  String(sn ?? '')
    .trim()
    .toUpperCase()

/** What is set where a controller is configured, under the names of its platform. */
export interface DoorSettings {
  distance?: number | string
  lockName?: string
  isShare?: boolean
  isManager?: boolean
  isManager1?: boolean
  /** whether it works at all, which it does until somebody says otherwise */
  isManage2?: boolean
}

/** Whoever comes by walks in: a lock that was told not to close. */
export const isHeldOpen = ({ nonc }: Record<string, any>) => String(nonc) === '0'
export const isSwitchedOff = ({ settings }: AccessDevice) => settings?.isManage2 === false
/** how a meter was turned, by `switchState`: water has a valve */
export const turned = ({ typeId }: MeterDevice) =>
  Number(typeId) === deviceTypes.water ? (['已关阀', '已开阀'] as const) : (['已断闸', '已合闸'] as const)
/** what is not as one expects of a door or a meter, in a word */
export const deviceState = (device: AccessDevice & MeterDevice) =>
  isHeldOpen(device) ? '常开' : isSwitchedOff(device) ? '已停用' : device.switchState === 0 ? turned(device)[0] : ''

/** what is typed on a door to open it */
export const doorCode = { most: 10, pattern: /^\d{4,10}$/, fault: '密码应为4至10位数字' }

export interface MeterDevice extends Device {
  name?: string
  device?: string
  deviceType?: number
  isEnable?: number
  /** the reading, the last two of its eight digits being decimals */
  battery?: string
  /** paid in advance, in yuan */
  balance?: Amount
  /** 0: nothing flows */
  switchState?: number
}

/** A meter's reading as its own counter shows it, 001286.45, and what it counts. */
export const reading = (digits?: string | null) => (digits?.slice(1) ? digits : '00000000').replace(/(?=..$)/, '.')
export const meterUnit = ({ typeId }: MeterDevice) => (Number(typeId) === deviceTypes.electricity ? 'kwh' : '吨')

/** What a meter tells when it is asked. */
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

/** Somebody's key to a door, asked for (`status` 0) or given (1). */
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
  /** how often it may be handed on, and used; 0 is without limit */
  shareNum?: Amount
  openNum?: Amount
  isAudit?: boolean
  notes?: string
  status?: number
  /** It was sent, and nobody has taken it yet, or others still may. */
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
