import type { ContractRoom } from '../../src/records/contract'
import { isHeldOpen, serialOf } from '../../src/records/device'
import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import {
  belongsToTenants,
  hasSameTenant,
  hasSameTenantNow,
  isReached,
  keyPhone,
  mobileIn,
  staysIn,
  tenantBehind,
  validAccess,
  type Access,
} from './access'
import { writeLog } from './log'
import { deleteMessages, notify, tellHolders } from './messages'
import { may } from './people'
import { roomNames } from './rooms'
import type { Contract } from './stored'

/** The kinds of access to a device, with the words for counting them. */
const accessNames = {
  DoorKey: '把手机钥匙',
  SharedKey: '把未领取的钥匙',
  Fingerprint: '个指纹',
  DoorCard: '张门卡',
  Face: '张人脸',
  LockCode: '个密码',
} satisfies Record<Access, string>
const accessKinds = Object.keys(accessNames) as Access[]
/** access data stored in the device itself: a replacement lacks it, and only a device that is reached forgets it */
const kindsInDevice: Access[] = ['Fingerprint', 'DoorCard', 'Face', 'LockCode']
/** Whether access of a kind ends by itself at a device, as soon as its holder has no reason to use the door. */
const endsByItself = (w: Records, device: Doc) => (kind: Access) =>
  isReached(w, device) || !kindsInDevice.includes(kind)
/** Access that ends when the device is replaced. Phone keys (`DoorKey`) work with any device at the door. */
export const credentialKinds: Access[] = [...kindsInDevice, 'SharedKey']

/** Whether a sent key can still be accepted: as often as its number says, else once, or without limit if shared. */
export const canBeTaken = ({ takers, isShare, shareNum }: Doc) =>
  takers.length < (Number(shareNum) || (isShare ? Infinity : 1))
/** Whether a key opens the door now. Applications don't, nor does a sent key whose recipients all have their own. */
const opens = (kind: Access) => (key: Doc) =>
  kind === 'DoorKey' ? Boolean(key.status) : kind !== 'SharedKey' || canBeTaken(key)

/** Accepts any spelling. If two differ only in capitals, the exact one counts. */
export function findBySerial(w: Records, kind: 'Device' | 'DeviceSerial', sn: unknown): Doc | undefined {
  const alike = w.by(kind, serialOf, serialOf({ sn }))
  return alike.find((one) => one.sn === sn) ?? alike[0]
}

/** 2个指纹、1张门卡 */
const accessCounts = (w: Records, device: Doc, some: readonly Access[], meant = (_key: Doc, _kind: Access) => true) =>
  some
    .flatMap((kind) => {
      const { length } = validAccess(w, device, kind).filter((key) => opens(kind)(key) && meant(key, kind))
      return length ? `${length}${accessNames[kind]}` : []
    })
    .join('、')

export const credentialCounts = (w: Records, device: Doc) => accessCounts(w, device, credentialKinds)

const deviceWarning = (device: Doc, known: string, why = '不会自动失效，请到设备中处理') => {
  const name = `“${device.name || device.sn}”`
  return (known && `${name}的${known}${why}。`) + (isHeldOpen(device) ? `${name}处于常开状态，请到设备中处理。` : '')
}

/** A warning about access that still works after a device was removed from its room. */
export const remainingAccessWarning = (w: Records, device: Doc) =>
  deviceWarning(device, isReached(w, device) ? '' : accessCounts(w, device, kindsInDevice))

/** A warning about access issued before the device got its room, such as at a gate, which will open that room. */
export const earlierAccessWarning = (w: Records, device: Doc) =>
  deviceWarning(device, accessCounts(w, device, accessKinds), '在关联后也能打开该房源的门，不需要的请到设备中删除')

/**
 * A message if a device can't be bound to a room, since it has access of tenants who live elsewhere, which would end.
 */
export function bindingFault(w: Records, device: Doc, roomId: string) {
  const bound = { ...device, fkHousingId: roomId }
  const staying = new Set(accessKinds.flatMap((kind) => validAccess(w, bound, kind).map(({ id }) => id)))
  const ending = accessCounts(w, device, accessKinds, ({ id }) => !staying.has(id))
  const name = `“${device.name || device.sn}”`
  return ending && `${name}有其他房源租客的${ending}，不能关联。改用于该房源的请先删除。`
}

export const devicesIn = (w: Records, roomId: unknown) => w.by('Device', 'fkHousingId', String(roomId || 'none'))

/** Selects the access of tenants, without that of somebody who lived with them and takes over their lease. */
const isFormer = (w: Records, tenants: readonly string[], next: Contract) => (key: Doc) =>
  belongsToTenants(w, tenants, key) && !belongsToTenants(w, [next.fkTenantId!], key)

/** A warning about access that ends with a lease, although its tenants may stay on under another name. */
function renewalWarning(w: Records, device: Doc, isTheirs: (key: Doc) => boolean) {
  const ending = accessCounts(w, device, accessKinds.filter(endsByItself(w, device)), isTheirs)
  return ending && `“${device.name || device.sn}”的${ending}随原合约失效，仍由原租客居住的请重新添加。`
}

/**
 * A warning about access that outlives a lease, since its device isn't reached or it wasn't issued to the tenant. Access
 * that runs out by the last day isn't named.
 */
export function leaseEndWarningIn(w: Records, roomId: unknown, lease: Contract) {
  const devices = devicesIn(w, roomId)
  if (!devices.length) return ''
  const stay = staysIn(w, roomId).find(({ leases }) => leases.includes(lease.id))
  // tenants with a next lease, such as a renewal, keep all access, unless the name on it differs
  const next = stay && w.get('RentAgreement', stay.leases[stay.leases.indexOf(lease.id) + 1])
  if (next && hasSameTenant(lease, next)) return ''
  const lastDay = lease.abortDate || w.today
  const remainingCounts = (device: Doc, isLeft: (key: Doc, kind: Access) => boolean) =>
    accessCounts(w, device, accessKinds, (key, kind) => {
      const end = key.endtime || key.endTime
      return (!end || end.slice(0, 10) > lastDay) && isLeft(key, kind)
    })
  const why = '在租客离开后仍能开门，不需要的请到设备中处理'
  return devices
    .map((device) => {
      const ends = endsByItself(w, device)
      if (!next) {
        const isTenants = (key: Doc) => stay && belongsToTenants(w, stay.tenants, key)
        return deviceWarning(
          device,
          remainingCounts(device, (key, kind) => (isTenants(key) ? !ends(kind) : !key.givenTo)),
          why,
        )
      }
      const isOld = isFormer(w, [lease.fkTenantId!], next)
      const known = remainingCounts(device, (key, kind) => isOld(key) && !ends(kind))
      return renewalWarning(w, device, isOld) + (known && deviceWarning(device, known, why))
    })
    .join('')
}
export const leaseEndWarning = (w: Records, lease: Contract) =>
  (lease.housingFormList as ContractRoom[]).map(({ fkHousingId }) => leaseEndWarningIn(w, fkHousingId, lease)).join('')

/**
 * A warning about access of others that still works when the tenants of a new lease live there, or stay on after an
 * early end. It doesn't end by itself, since it may have been issued for these tenants, such as on the day on which they
 * moved in. If tenants renew under another name, the warning also says whether their former access ends.
 * It does only if the former lease was ended, since a partner may have taken it over.
 */
export const leaseStartWarning = (w: Records, lease: Contract) =>
  (lease.housingFormList as ContractRoom[])
    .flatMap(({ fkHousingId: room }) => {
      const devices = devicesIn(w, room)
      if (!devices.length) return []
      const stays = staysIn(w, room)
      const { leases = [], tenants = [] } = stays.find((stay) => stay.leases.includes(lease.id)) ?? {}
      const before = w.get('RentAgreement', leases[leases.indexOf(lease.id) - 1])
      const lasts = (key: Doc) => (key.endtime || key.endTime || lease.begDate) >= lease.begDate
      // nobody expected the tenants to leave
      if (before && !before.abortDate) {
        if (hasSameTenantNow(w, lease, before)) return []
        const isOld = isFormer(w, tenants, lease)
        const stillOpens = (key: Doc) => lasts(key) && isOld(key)
        const tenant = w.get('RentTenant', before.fkTenantId)?.name ?? before.fkTenantName
        const why = `在续租后仍能开门，${tenant}已搬走的请终止原合约`
        return devices.map((device) => deviceWarning(device, accessCounts(w, device, accessKinds, stillOpens), why))
      }
      const renewed = leases[0] === lease.id && stays.find((stay) => stay.leases.includes(lease.reletAgreementId!))
      // what doesn't end by itself also includes the access of former tenants
      const isOthers = (device: Doc) => (key: Doc, kind: Access) =>
        lasts(key) &&
        (endsByItself(w, device)(kind)
          ? (!key.givenTo || Boolean(w.get('EnterpriseEmp', key.givenTo))) &&
            !stays.some((stay) => stay.until > w.now && belongsToTenants(w, stay.tenants, key))
          : !belongsToTenants(w, tenants, key))
      const why = `在租客${before ? '续租' : '入住'}后仍能开门，不是给租客的请到设备中删除`
      return devices.flatMap((device) => [
        deviceWarning(device, accessCounts(w, device, accessKinds, isOthers(device)), why),
        renewed && renewalWarning(w, device, isFormer(w, renewed.tenants, lease)),
      ])
    })
    .filter(Boolean)
    .join('')

const givesKeys = (w: World) => may(w, '智能设备', '门禁设备')

/**
 * Sends a warning about the doors of a lease or a tenant to the members who manage devices. If the user is one of them,
 * it goes to them alone, and only if it is about keys at a tenant's former `number`, since a dialog has named all
 * others before. To delete it, call `deleteMessages` with the record's id and the change, or that number.
 */
export function tellDeviceKeepers(
  w: World,
  { id, name, housingFormList }: Partial<Contract>,
  change: string,
  open: string,
  number?: string,
) {
  if (!open || (givesKeys(w) && !number)) return
  const message = `${name}${housingFormList ? `（${roomNames(w, housingFormList)}）` : ''}${change}，${open}`
  const fkBillId = `${id} ${number ?? change}`
  const news = { header: '门禁待处理', message, fkBillId, sourceUrl: '/pagesA/mindDevice/index' }
  if (givesKeys(w)) notify(w, w.member!.id, { source: 1, ...news })
  else tellHolders(w, '智能设备', news)
}

/** Marks a room as vacated although its lease is in force, or takes that back. */
export function setVacated(w: World, roomId: string, isVacated: boolean) {
  const stay = staysIn(w, roomId).findLast(({ from }) => from <= w.today)
  for (const id of stay?.leases ?? []) {
    const { [roomId]: _, ...others } = w.need('RentAgreement', id).vacated ?? {}
    w.put('RentAgreement', id, { vacated: isVacated ? { ...others, [roomId]: w.now } : others })
  }
}

/** Counts the access that ends when a device is removed from its room. */
const endingAccessCounts = (w: Records, device: Doc) =>
  accessCounts(w, device, accessKinds.filter(endsByItself(w, device)))
/** A warning about access that ends when a device is removed from its room. */
export function endingAccessWarning(w: Records, device: Doc) {
  const ending = endingAccessCounts(w, device)
  return ending && `“${device.name || device.sn}”的${ending}将失效，仍需使用的请重新添加。`
}

/** Removes a device from its room, with all access that can be ended. */
export function freeDevice(w: World, device: Doc) {
  const ended = endingAccessCounts(w, device)
  for (const kind of accessKinds.filter(endsByItself(w, device)))
    for (const key of w.by(kind, 'fkDeviceId', device.id)) if (opens(kind)(key)) w.remove(kind, key.id)
  const name = device.name || device.sn
  if (ended) writeLog(w, 'room', `“${name}”的钥匙已失效：${ended}`, device.fkHousingId)
  writeLog(w, 'room', `移除设备：${name}`, device.fkHousingId)
  w.put('Device', device.id, { fkHousingId: '', fkBuildingId: '' })
}

/** the records of people, and their phone numbers */
const phoneFields = [
  ['EnterpriseEmp', 'mobile'],
  ['RentTenant', keyPhone],
  ['RentOwner', keyPhone],
  ['RentPeople', 'mobile'],
] as const
/**
 * The name under which users see the holder of a key or card. Accounts are called 用户0001 until somebody enters a name;
 * their holders are then called like the colleague with this phone number, or all tenants who share it. The stored name
 * has to stay: when a number changes, it tells the tenant's keys from a flatmate's.
 */
export function holderName(w: Records, name = '', phone?: string): string {
  if (!phone || !/^用户\d{4}$/.test(name)) return name
  const known = phoneFields.map(([kind, number]) => w.by(kind, number, phone).filter(inUse))
  const names = known.find(({ length }) => length)?.map((one) => one.name)
  return [...new Set(names)].join('、') || name
}

/** access that is issued to a phone number */
const personalKinds = ['DoorKey', 'Face', 'DoorCard'] as const
/** The access issued to a phone number, or only that under a name. */
const keysByPhone = (w: Records, phone: string, name?: string) =>
  personalKinds.flatMap((kind) =>
    w
      .by(kind, 'phone', phone)
      .filter((key) => name === undefined || (kind === 'DoorCard' ? key.cardholder : key.name) === name)
      .map((key) => ({ kind, key })),
  )

/**
 * Ends the access of a former member. Their own home stays open to them, and keys that others have accepted from them
 * stay valid. Their phone number alone tells their home, since the lease may bear their partner's name.
 */
export function endMemberKeys(w: Records, { id: member }: Doc) {
  for (const kind of personalKinds)
    for (const { id, fkDeviceId, phone } of w.by(kind, 'givenTo', member)) {
      const device = w.get('Device', fkDeviceId)
      const home = device && tenantBehind(w, device, phone)
      if (home) w.put(kind, id, { givenTo: home, givenOn: w.now })
      // a device that isn't reached can't be updated, so the access stays listed until somebody deals with it
      else if (kind === 'DoorKey' || (device && isReached(w, device))) w.remove(kind, id)
      else w.put(kind, id, { givenTo: undefined, asLong: false })
    }
  for (const { id } of w.by('SharedKey', 'sentBy', member)) w.put('SharedKey', id, { endtime: w.now, asLong: false })
}
/**
 * Moves a member's keys to their new phone number. Keys that they got before they were a member become theirs, and end
 * with the membership, unless they live with a tenant: a flatmate's key to the gate has no owner either. Without a
 * name, all keys of the number become theirs.
 */
export function moveMemberKeys(w: Records, { id: member, name }: Doc, phone: string) {
  for (const kind of personalKinds) for (const { id } of w.by(kind, 'givenTo', member)) w.put(kind, id, { phone })
  const own = keysByPhone(w, phone, name)
  const livesThere = own.some(({ kind, key }) => {
    const device = w.get('Device', key.fkDeviceId)
    const isTenants = key.givenTo && !w.get('EnterpriseEmp', key.givenTo)
    if (!isTenants || !device) return false
    // without the number, since a colleague's opens every gate; a flatmate may have taken over the lease
    const givenTo = tenantBehind(w, device, phone) ?? key.givenTo
    return validAccess(w, device, kind, [{ ...key, givenTo, phone: '' }]).length
  })
  if (livesThere) return
  // an end of their own stays, or a key that has run out would open again. Without a name, the member is leaving: a key
  // to their own home then lasts as long as the lease
  const isLeaving = name === undefined
  const ends = !isLeaving && { asLong: false }
  // as a colleague's, a key to their home would open it after the lease, too
  const isOurs = ({ kind, key }: (typeof own)[number]) => {
    const device = w.get('Device', key.fkDeviceId)
    const isHome = device?.fkHousingId && tenantBehind(w, device, phone)
    return device && !isHome && validAccess(w, device, kind, [key]).length
  }
  for (const one of own)
    if (!one.key.givenTo && (isLeaving || isOurs(one))) w.put(one.kind, one.key.id, { givenTo: member, ...ends })
}

/**
 * Moves a tenant's keys to their new mobile number, unless the former one also belongs to somebody else. Nor do they
 * move to another person's number, such as a mistaken one, since that person could then open the tenant's home, nor to
 * another contact of a company. Users who can't issue keys could give themselves one this way, so the keys stay.
 *
 * Keys that have stayed follow with a later change, like newer ones, if it is still the same tenant. The user or the
 * members who manage devices are told which keys are left at a former number. No message is sent if the tenant gets
 * back the number with their own keys, since those at the other one are then a flatmate's.
 */
export function moveTenantKeys(w: World, before: Doc, { id, name, tel, properties }: Doc) {
  if (tel === before.tel) return
  const phone = mobileIn(tel)
  const isShared = (number: string) =>
    w.by('RentTenant', keyPhone, number).some((one) => inUse(one) && one.name !== before.name) ||
    w.by('EnterpriseEmp', 'mobile', number).some(inUse)
  const isSame = name === before.name && Number(properties || 1) === 1
  const note = (keysTel?: string) => before.keysTel !== keysTel && w.put('RentTenant', id, { keysTel })
  const noted: string[] = before.keysTel?.split('\n') ?? []
  // the numbers at which keys have stayed, unless they were deleted since
  const stayed = noted.filter((one) => keysByPhone(w, one).length)
  const numbers = [...new Set<string>([...noted, before.tel, keyPhone(before)])].filter(
    (one) => one && one !== phone && !isShared(one),
  )
  // if any have stayed, the present number may be a flatmate's that was entered by mistake
  const keys = numbers.flatMap((one) =>
    keysByPhone(w, one, stayed.length && !stayed.includes(one) ? before.name : undefined),
  )
  for (const one of [phone, ...numbers]) deleteMessages(w, `${id} ${one}`)
  if (!keys.length) return note()
  // with keys to the same door under two names, the numbers are those of a tenant and a flatmate
  const isFlatmates = w
    .by('DoorKey', 'phone', phone)
    .filter(opens('DoorKey'))
    .some((own) =>
      keys.some(
        ({ key }) => key.fkDeviceId === own.fkDeviceId && (key.name || key.cardholder || own.name) !== own.name,
      ),
    )
  const follows = phone && isSame && givesKeys(w) && !isShared(phone) && !isFlatmates
  if (follows)
    for (const { kind, key } of keys) {
      const device = w.get('Device', key.fkDeviceId)
      // their lease may be under a second record, which still has the former number
      const home = !key.givenTo && device && tenantBehind(w, device, key.phone)
      w.put(kind, key.id, { phone, ...(home && { givenTo: home }) })
    }
  note(isSame && !follows ? [...new Set(keys.map(({ key }) => key.phone))].join('\n') : undefined)
  for (const number of numbers) {
    const left = keysByPhone(w, number).map(({ key }) => key)
    const open = [...new Set(left.map(({ fkDeviceId }) => fkDeviceId))].map((deviceId) => {
      const device = w.get('Device', deviceId)
      const known = device && accessCounts(w, device, personalKinds, (one) => left.some((key) => key.id === one.id))
      return known ? deviceWarning(device, known, '仍属于原号码，请到设备中处理') : ''
    })
    tellDeviceKeepers(w, before, `的联系电话已由${number}改为${tel}`, open.join(''), number)
  }
}
