import type { ContractRoom } from '../../src/records/contract'
import { isHeldOpen } from '../../src/records/device'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { accesses, hasSameTenant, homeOf, isTheirs, staysIn, type Access } from './causes'
import { writeLog } from './log'
import { may, tellHolders } from './people'
import { roomNames } from './rooms'
import type { Contract } from './stored'

/** What people open a device with, and how that is counted. */
const counters = {
  DoorKey: '把手机钥匙',
  SharedKey: '把未领取的钥匙',
  Fingerprint: '个指纹',
  DoorCard: '张门卡',
  Face: '张人脸',
  LockCode: '个密码',
} satisfies Record<Access, string>
const kinds = Object.keys(counters) as Access[]
/** what a device itself knows people by: another one in its place would not, and an offline one cannot be told */
const inDevice: Access[] = ['Fingerprint', 'DoorCard', 'Face', 'LockCode']
/** Phone keys are good for whatever device is there. */
export const credentials: Access[] = [...inDevice, 'SharedKey']

/** A key that is sent is for one person, or for as many as it may be handed on to. */
export const canBeTaken = ({ takers, isShare, shareNum }: Doc) =>
  takers.length < (isShare ? Number(shareNum) || Infinity : 1)
/** Applications wait for a decision, and whoever took a key that was sent has one of their own. */
const opens = (kind: Access) => (key: Doc) =>
  kind === 'DoorKey' ? Boolean(key.status) : kind !== 'SharedKey' || canBeTaken(key)

/** 2个指纹、1张门卡 */
const counted = (w: Records, device: Doc, some: readonly Access[], meant = (_key: Doc, _kind: Access) => true) =>
  some
    .flatMap((kind) => {
      const { length } = accesses(w, device, kind).filter((key) => opens(kind)(key) && meant(key, kind))
      return length ? `${length}${counters[kind]}` : []
    })
    .join('、')

export const enrolled = (w: Records, device: Doc) => counted(w, device, credentials)

const warning = (device: Doc, known: string, why = '不会自动失效，请到设备中处理') => {
  const name = `“${device.name || device.sn}”`
  return (known && `${name}的${known}${why}。`) + (isHeldOpen(device) ? `${name}处于常开状态，请到设备中处理。` : '')
}

/** What goes on opening a device that serves its room no more. */
export const staysOpen = (w: Records, device: Doc) =>
  warning(device, device.status === 1 ? '' : counted(w, device, inDevice))

/** What opened a gate, or was given before a lock hung anywhere, opens the room that the device comes to. */
export const opensAlready = (w: Records, device: Doc) =>
  warning(device, counted(w, device, kinds), '在关联后也能打开该房源的门，不需要的请到设备中删除')

export const devicesIn = (w: Records, roomId: unknown) => w.by('Device', 'fkHousingId', String(roomId || 'none'))

/** What ends with a lease although its tenants may stay on under another name. */
function endsWithLease(w: Records, device: Doc, isTheirs: (key: Doc) => boolean) {
  const ending = counted(w, device, kinds, isTheirs)
  return ending && `“${device.name || device.sn}”的${ending}随原合约失效，仍由原租客居住的请重新添加。`
}

/** What will still open a room when its lease is over: its device is offline, or it was not given to the tenant. */
export function leftIn(w: Records, roomId: unknown, lease: Contract) {
  const devices = devicesIn(w, roomId)
  if (!devices.length) return ''
  const stay = staysIn(w, roomId).find(({ leases }) => leases.includes(lease.id))
  // who stays by another lease, such as a renewal, keeps everything, unless it has another name
  const next = stay && w.get('RentAgreement', stay.leases[stay.leases.indexOf(lease.id) + 1])
  const isOld = ({ givenTo }: Doc) => givenTo === lease.fkTenantId
  if (next) return hasSameTenant(lease, next) ? '' : devices.map((one) => endsWithLease(w, one, isOld)).join('')
  const isLeft = (device: Doc) => (key: Doc, kind: Access) =>
    stay && isTheirs(w, stay, key) ? device.status !== 1 && inDevice.includes(kind) : !key.givenTo
  const why = '在租客离开后仍能开门，不需要的请到设备中处理'
  return devices.map((device) => warning(device, counted(w, device, kinds, isLeft(device)), why)).join('')
}
export const leftOpen = (w: Records, lease: Contract) =>
  (lease.housingFormList as ContractRoom[]).map(({ fkHousingId }) => leftIn(w, fkHousingId, lease)).join('')

/**
 * What colleagues and the office gave to open the rooms of a new lease goes on doing so when its tenants live there. It
 * doesn't end by itself: they may have got it for themselves, on the day on which they moved in. So it is with what was
 * given for the days after those who now stay on. Who stays on under another name reads that their own keys end.
 */
export const openBefore = (w: Records, lease: Contract) =>
  (lease.housingFormList as ContractRoom[])
    .flatMap(({ fkHousingId: room }) => {
      const devices = devicesIn(w, room)
      if (!devices.length) return []
      const stays = staysIn(w, room)
      const { leases = [] } = stays.find((stay) => stay.leases.includes(lease.id)) ?? {}
      const before = w.get('RentAgreement', leases[leases.indexOf(lease.id) - 1])
      if (before && !before.abortDate) return [] // nobody thought that they would leave
      const renewed = leases[0] === lease.id && stays.find((stay) => stay.leases.includes(lease.reletAgreementId!))
      const isOthers = (key: Doc) =>
        (key.endtime || key.endTime || lease.begDate) >= lease.begDate &&
        (!key.givenTo || Boolean(w.get('EnterpriseEmp', key.givenTo))) &&
        !stays.some((stay) => isTheirs(w, stay, key))
      const why = `在租客${before ? '续租' : '入住'}后仍能开门，不是给租客的请到设备中删除`
      return devices.flatMap((device) => [
        warning(device, counted(w, device, kinds, isOthers), why),
        renewed && endsWithLease(w, device, (key) => isTheirs(w, renewed, key)),
      ])
    })
    .filter(Boolean)
    .join('')

/** What opens the doors of a lease is up to those who keep them, unless one of them has changed it and read so. */
export function tellKeepers(w: World, { name, housingFormList }: Contract, change: string, open: string) {
  if (!open || may(w, '智能设备', '门禁设备')) return
  const message = `${name}（${roomNames(w, housingFormList)}）${change}，${open}`
  tellHolders(w, '智能设备', { header: '门禁待处理', message, sourceUrl: '/pagesA/mindDevice/index' })
}

/** The room is given back although the lease is in force, or after all it is not. */
export function setVacated(w: World, roomId: string, isVacated: boolean) {
  const stay = staysIn(w, roomId).findLast(({ from }) => from <= w.today)
  for (const id of stay?.leases ?? []) {
    const { [roomId]: _, ...others } = w.need('RentAgreement', id).vacated ?? {}
    w.put('RentAgreement', id, { vacated: isVacated ? { ...others, [roomId]: w.now } : others })
  }
}

/** The device serves no room any more, and nobody who had to do with it. */
export function freeDevice(w: World, device: Doc) {
  const ending = kinds.filter((kind) => device.status === 1 || !inDevice.includes(kind))
  const ended = counted(w, device, ending)
  for (const kind of ending)
    for (const key of w.by(kind, 'fkDeviceId', device.id)) if (opens(kind)(key)) w.remove(kind, key.id)
  const name = device.name || device.sn
  if (ended) writeLog(w, 'room', `“${name}”的钥匙已失效：${ended}`, device.fkHousingId)
  writeLog(w, 'room', `移除设备：${name}`, device.fkHousingId)
  w.put('Device', device.id, { fkHousingId: '', fkBuildingId: '' })
}

/** what is given to somebody by their number */
const personal = ['DoorKey', 'Face', 'DoorCard'] as const

/**
 * Called when somebody is no longer a member. Their own home stays open to them, and what others have taken from a link
 * of theirs stays.
 */
export function endKeys(w: Records, { id: member }: Doc) {
  for (const kind of personal)
    for (const { id, fkDeviceId, phone } of w.by(kind, 'givenTo', member)) {
      const device = w.get('Device', fkDeviceId)
      const home = device && homeOf(w, device, phone)
      if (home) w.put(kind, id, { givenTo: home, givenOn: w.now })
      // what an offline device cannot be told is there until somebody sees to it
      else if (kind === 'DoorKey' || device?.status === 1) w.remove(kind, id)
      else w.put(kind, id, { givenTo: undefined, asLong: false })
    }
  for (const { id } of w.by('SharedKey', 'sentBy', member)) w.put('SharedKey', id, { endtime: w.now, asLong: false })
}
/** A member keeps their keys under another number. */
export function keepKeys(w: Records, { id: member }: Doc, phone: string) {
  for (const kind of personal) for (const { id } of w.by(kind, 'givenTo', member)) w.put(kind, id, { phone })
}
