import { contractStates, type ContractRoom } from '../../src/records/contract'
import { standsOpen, type AccessDevice } from '../../src/records/device'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { writeLog } from './log'
import { holders } from './rooms'

/** What people open a device with, and how that is counted. Only phone keys are good for whatever device is there. */
export const credentials = {
  Fingerprint: '个指纹',
  DoorCard: '张门卡',
  Face: '张人脸',
  LockCode: '个密码',
  SharedKey: '把未领取的钥匙',
}
type Credential = keyof typeof credentials
const kinds = Object.keys(credentials) as Credential[]
/** what people carry with them */
const carried: Credential[] = ['Fingerprint', 'DoorCard', 'Face']

/** A key that is sent is for one person, or for as many as it may be handed on to. */
export const canBeTaken = ({ takers, isShare, shareNum }: Doc) =>
  takers.length < (isShare ? Number(shareNum) || Infinity : 1)
/** Whoever took it has a key of their own. */
const isTaken = (key: Doc) => Boolean(key.takers) && !canBeTaken(key)

/** Each kind has names of its own for the time in which it is good. */
const isOver = ({ endtime, endTime = endtime }: Doc, now: string) => Boolean(endTime) && endTime < now
const endsAt = (kind: string, time: string) => ({ [kind === 'LockCode' ? 'endTime' : 'endtime']: time })
const hasBegun = ({ starttime, startTime = starttime }: Doc, now: string) => !startTime || startTime <= now

/** 2个指纹 */
const counted = (kind: Credential, { length }: readonly unknown[]) => (length ? `${length}${credentials[kind]}` : [])

/** 2个指纹、1张门卡 */
export const enrolled = (w: Records, { id }: Doc, some = kinds) =>
  some
    .flatMap((kind) => {
      const all = w.by(kind, 'fkDeviceId', id).filter((one) => !isOver(one, w.now) && !isTaken(one))
      return counted(kind, all)
    })
    .join('、')

/** How those who have left still open a door: with what they carry, and what an offline lock cannot be told. */
export function staysOpen(w: Records, device: Doc): string {
  const known = enrolled(w, device, device.status === 1 ? carried : [...carried, 'LockCode'])
  const ways = [standsOpen(device as AccessDevice) && '常开状态', known].filter(Boolean).join('、')
  return ways && `“${device.name || device.sn}”的${ways}不会自动失效，请到设备中处理。`
}

export const devicesIn = (w: Records, roomId: unknown) => w.by('Device', 'fkHousingId', String(roomId || 'none'))

/**
 * Takes back the phone keys and codes that were given for a room's door, all or some, at once or at a time that is to
 * come. Applications wait for a decision.
 */
export function endAccess(w: World, device: Doc, ends: (key: Doc) => boolean = () => true, until = '', lease?: Doc) {
  function take(kind: string) {
    const taken = w
      .by(kind, 'fkDeviceId', device.id)
      .filter((key) => (kind !== 'DoorKey' || key.status) && !isTaken(key) && !isOver(key, until) && ends(key))
    for (const { id, endtime = '', endTime = endtime, endedWith, wasGoodUntil } of taken)
      // whose lease goes on after all gets in as before
      if (until) {
        const before = lease && endedWith === lease.id ? wasGoodUntil : endTime
        w.put(kind, id, { ...endsAt(kind, until), endedWith: lease?.id, wasGoodUntil: before })
      } else w.remove(kind, id)
    return taken
  }
  const ended = [
    ...take('DoorKey').map(({ name }) => name || '手机钥匙'),
    counted('SharedKey', take('SharedKey')),
    counted('LockCode', device.status === 1 ? take('LockCode') : []),
  ].flat()
  const when = until >= w.now ? `将于${until}失效` : '已失效'
  if (ended.length)
    writeLog(w, 'room', `“${device.name || device.sn}”的钥匙${when}：${ended.join('、')}`, device.fkHousingId)
}

const othersIn = (w: Records, roomId: unknown, lease: Doc) =>
  holders(w, 'RentAgreement', roomId).filter(({ id }) => id !== lease.id)
const staysOn = (lease: Doc, others: readonly Doc[]) => others.some(({ fkTenantId }) => fkTenantId === lease.fkTenantId)

/**
 * Called when a lease lets go of a room: from then on nobody opens its doors with what they got for it. Who stays by
 * another lease, such as a renewal, keeps everything, and who moves in next what was given to them in advance. Whoever
 * has not left yet still gets in `until` then.
 */
export function leaveDoors(w: World, roomId: unknown, lease: Doc, until?: string) {
  const others = othersIn(w, roomId, lease)
  if (staysOn(lease, others)) return
  const neverBegan = lease.abortDate < lease.begDate
  /** the newcomer's lease is given up, and others live there on */
  const neverCame = (lease.status === contractStates.draft || neverBegan) && others.length > 0
  const newcomers = neverCame ? [lease] : others
  const isNew = (key: Doc) =>
    newcomers.some(({ fkTenantTel: tel }) => (tel && tel === key.phone) || !hasBegun(key, w.now))
  const ends = (key: Doc) => (neverBegan && !others.length) || isNew(key) === neverCame
  for (const device of devicesIn(w, roomId)) endAccess(w, device, ends, until, lease)
}

/** Whoever moves out later than planned gets in as long, and whoever stays as long as before. */
export function stayLonger(w: World, roomId: unknown, lease: Doc, until = '') {
  const planned = lastMoment(lease)
  for (const { id: deviceId } of devicesIn(w, roomId))
    for (const kind of ['DoorKey', 'SharedKey', 'LockCode'])
      for (const { id, endtime, endTime = endtime, endedWith, wasGoodUntil = '' } of w.by(
        kind,
        'fkDeviceId',
        deviceId,
      )) {
        const ended = endedWith ? endedWith === lease.id : endTime === planned
        if (!ended) continue
        const sooner = until && (!wasGoodUntil || until < wasGoodUntil)
        w.put(kind, id, sooner ? endsAt(kind, until) : { ...endsAt(kind, wasGoodUntil), endedWith: '' })
      }
}

/** On the day on which a lease ends people still move out. */
export const lastMoment = ({ abortDate }: Doc) => `${abortDate} 23:59:59`

/** What will still open the doors of a lease's rooms when it is over. */
export const leftOpen = (w: Records, lease: Doc): string =>
  (lease.housingFormList as ContractRoom[])
    .filter(({ fkHousingId }) => !staysOn(lease, othersIn(w, fkHousingId, lease)))
    .flatMap(({ fkHousingId }) => devicesIn(w, fkHousingId))
    .map((device) => staysOpen(w, device))
    .join('')

/** The device serves no room any more, and nobody who had to do with it. */
export function freeDevice(w: World, device: Doc) {
  endAccess(w, device)
  writeLog(w, 'room', `移除设备：${device.name || device.sn}`, device.fkHousingId)
  w.put('Device', device.id, { fkHousingId: '', fkBuildingId: '' })
}

/** What opens doors to whoever has a phone number. */
const personal = ['DoorKey', 'Face'] as const
const keysOf = (w: Records, phone: string) =>
  personal.flatMap((kind) => w.by(kind, 'phone', phone).map(({ id }) => ({ kind, id })))

/** Called when somebody is no longer a member. */
export const endKeys = (w: Records, phone: string) => keysOf(w, phone).forEach(({ kind, id }) => w.remove(kind, id))
/** A member keeps their keys under another number. */
export const keepKeys = (w: Records, from: string, phone: string) =>
  keysOf(w, from).forEach(({ kind, id }) => w.put(kind, id, { phone }))
