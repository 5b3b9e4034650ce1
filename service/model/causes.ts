import { contractStates, type ContractRoom } from '../../src/records/contract'
import { isPicked, isProposed, whoseTimes, type TenantDays } from '../../src/records/device'
import { roomKinds } from '../../src/records/room'
import { addDays } from '../../src/records/term'
import { listIn } from '../../src/utils/groupBy'
import { every } from '../kernel/group'
import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'
import type { Contract } from './stored'

/*
 * Whatever opens a door is somebody's, and good as long as they have to do with it: a tenant's, which is also what their
 * flatmates have, a member's, or the office's. Nothing is done to it when they leave: whoever asks is told what the leases
 * say now. So it also goes on when a lease is renewed, when its end is put off or taken back, or a draft deleted.
 */

/** What opens doors. The service itself knows phone keys, and the devices the others. */
export type Access = 'DoorKey' | 'SharedKey' | 'LockCode' | 'DoorCard' | 'Fingerprint' | 'Face'
const onPhones: Access[] = ['DoorKey', 'SharedKey']
/** what each calls its first and its last moment */
const times = {
  DoorKey: ['starttime', 'endtime'],
  SharedKey: ['starttime', 'endtime'],
  DoorCard: ['startTime', 'endtime'],
  LockCode: ['startTime', 'endTime'],
  Fingerprint: ['startTime', 'endTime'],
  Face: ['startTime', 'endTime'],
} satisfies Record<Access, [string, string]>

const endless = '9999-12-31 23:59:59'
const endOf = (day?: string) => (day ? `${day} 23:59:59` : endless)

/** until when, and what people read of that: who stays on after their lease has run out reads no day */
interface Term {
  until: string
  shown: string
  /** when those before are gone: until then nobody else gets in, whatever they were given */
  free?: string
  /** the time at which its end was entered, which may lie after it */
  entered?: string
}
const over: Term = { until: '', shown: '' }
/** At a gate nobody waits until others are gone. */
function latest(terms: readonly Term[]): Term | undefined {
  const last = terms.toSorted((a, b) => (a.until < b.until ? -1 : 1)).at(-1)
  return last && { until: last.until, shown: last.shown, entered: last.entered }
}

/** Those who live in a room, with all leases by which they do so on end. */
export interface Stay extends Term {
  name: string
  /** first day */
  from: string
  /** the ids of their records, and what else they are known by */
  tenants: string[]
  /** those of them who stand in the leases now */
  signers: string[]
  leases: string[]
}

/** Who lives where, by rooms and by tenants. */
function allStays(leases: readonly Contract[]) {
  const byRoom = new Map<string, Stay[]>()
  const byTenant = new Map<string, Stay[]>()
  const begun = leases.filter(({ begDate, abortDate }) => !abortDate || abortDate >= begDate)
  for (const lease of begun.toSorted((a, b) => (a.begDate < b.begDate ? -1 : 1)))
    for (const { fkHousingId } of lease.housingFormList as ContractRoom[])
      moveIn(listIn(byRoom, String(fkHousingId)), lease, String(fkHousingId))
  for (const stay of [...byRoom.values()].flat())
    for (const tenant of new Set(stay.tenants)) listIn(byTenant, tenant).push(stay)
  return { byRoom, byTenant }
}

/** Whoever was entered once more for a new lease is still the same person, who has the name and a number in common. */
const signersOf = ({ fkTenantId, fkTenantName: name, fkTenantTel, fkTenantIdno }: Doc): string[] => [
  String(fkTenantId),
  ...[fkTenantTel, fkTenantIdno].flatMap((number) => (name && number ? `${name} ${number}` : [])),
]

export const hasSameTenant = (lease: Contract, other: Contract) =>
  signersOf(lease).some((one) => signersOf(other).includes(one))

/**
 * Tenants leave on the day that was chosen for it, or when the next one comes, and not because a lease has run out. Who
 * renews may do so under another name, but not after such a day: then the form was only a quick way to the next lease.
 */
function moveIn(stays: Stay[], lease: Contract, roomId: string) {
  const { id, status, begDate, endDate, abortDate, vacated, formerTenants = [], fkTenantName: name = '' } = lease
  const signers = signersOf(lease)
  const until = vacated?.[roomId] ?? endOf(abortDate)
  const term = { until, entered: lease.abortTime || undefined, shown: until < endless ? until : endOf(endDate) }
  const before = stays.at(-1)
  const isSame = before && signers.some((one) => before.signers.includes(one))
  const renews = before?.until === endless && before.leases.includes(lease.reletAgreementId!)
  if (before && (isSame || renews)) {
    Object.assign(before, term)
    before.tenants.push(...signers, ...formerTenants)
    before.signers.push(...signers)
    before.leases.push(id)
    return
  }
  const dayBefore = endOf(addDays(begDate, -1))
  const gone = before && (before.until < dayBefore ? before.until : dayBefore)
  // a draft shuts nobody out
  if (status !== contractStates.draft)
    for (const one of stays) {
      if (one.until > dayBefore) one.until = dayBefore
      if (one.shown > dayBefore) one.shown = dayBefore
    }
  const free = gone && `${addDays(gone.slice(0, 10), 1)} 00:00:00`
  const tenants = [...signers, ...formerTenants.filter((one) => !before?.signers.includes(one))]
  stays.push({ ...term, free, name, from: begDate, tenants, signers, leases: [id] })
}

const stays = (w: Records) => w.fold('RentAgreement', every, '', allStays)
/** Those who lived in a room, do or will, one after another. */
export const staysIn = (w: Records, roomId: unknown) => stays(w).byRoom.get(String(roomId)) ?? []

/** The room behind a door. Gates and lobbies have none: they are for whoever lives anywhere. */
function roomBehind(w: Records, { fkHousingId }: Doc) {
  const room = w.get('RentHousing', fkHousingId)
  return room?.type === roomKinds.forLetting ? room.id : undefined
}

const staysOf = (w: Records, tenant: string, room?: string) =>
  room ? staysIn(w, room).filter(({ tenants }) => tenants.includes(tenant)) : (stays(w).byTenant.get(tenant) ?? [])

/** The tenants who have a number: one person may pay for several. */
const tenantsWith = (w: Records, phone?: string) =>
  phone
    ? [
        ...w.by('RentAgreement', 'fkTenantTel', phone).map(({ fkTenantId }) => String(fkTenantId)),
        ...w.by('RentTenant', 'tel', phone).map(({ id }) => id),
      ]
    : []

/** Whether something is a tenant's, also where they got it before their lease was entered. */
export const isTheirs = (w: Records, { tenants }: Stay, { givenTo, phone }: Doc) =>
  [givenTo, ...tenantsWith(w, phone)].some((tenant) => tenants.includes(tenant))

/** How long somebody has to do with a door; undefined where nothing but the time says so that was chosen for them. */
function reasonOf(
  w: Records,
  device: Doc,
  { createTime, givenTo, givenOn = createTime, phone, sharedWith = [], ...times }: Doc,
): Term | undefined {
  const { startTime = '', starttime = startTime, endTime, endtime = endTime } = times
  const room = roomBehind(w, device)
  /** whoever has left before got it for another reason; of a lease that was deleted nobody knows when */
  const since = ({ until }: Term) => !until || (until >= givenOn && until >= starttime)
  if (givenTo && w.get('EnterpriseEmp', givenTo)) return { until: endless, shown: '' }
  // whoever got it before their lease was entered is known by their number
  const known = [...new Set([...(givenTo ? [givenTo as string] : []), ...tenantsWith(w, phone)])]
  const terms: Term[] = known.flatMap((tenant) => {
    const stays = staysOf(w, tenant, room).filter(since)
    // whoever comes back to a room after others gets new keys to it
    return room ? stays.slice(0, 1) : stays
  })
  const none = givenTo ? { ...over, entered: staysOf(w, givenTo).at(-1)?.entered } : undefined
  if (room) return terms.find(({ until }) => until > w.now) ?? terms[0] ?? none
  if (memberWith(w, phone)) return { until: endless, shown: '' }
  // at a gate, flatmates are known by their key to a room, and get in as long as the tenant
  const keys = phone && !givenTo ? w.by('DoorKey', 'phone', phone) : []
  const others = keys.flatMap((key) => {
    const door = w.get('Device', key.fkDeviceId)
    if (!key.status || !key.givenTo || !door || !roomBehind(w, door)) return []
    const term = termOf(w, device, { ...key, phone: '', starttime: '' })
    const start: string = key.starttime || key.createTime
    // whoever is let in for some hours doesn't live there, and keeps the key to the gate when these are over
    const lives = key.asLong || key.endtime > endOf(addDays(start.slice(0, 10), 1))
    const hasBegun = lives || !(key.starttime > w.now)
    // what was given before the end was entered still belongs to the stay
    const { until, entered = until || endless } = term
    return since({ ...term, until: entered > until ? entered : until }) && hasBegun ? { ...term, lives } : []
  })
  // whoever has lived in one home still gets through the gate to others
  if (others.some(({ lives }) => lives)) terms.push(...others)
  const own = latest(terms) ?? none
  if (own) return own
  // who took a link that tenants have taken, too, gets in as long as the last of them, and no longer than it said
  const shared = latest((sharedWith as string[]).flatMap((tenant) => staysOf(w, tenant)))
  return shared && (endtime || endless) >= shared.until ? shared : undefined
}

/** An end that somebody chose stands; any other goes with the reason. */
function termOf(w: Records, device: Doc, key: Doc): Term {
  const { endTime = '', endtime: chosen = endTime, asLong } = key
  const reason = reasonOf(w, device, key)
  if (reason && (asLong || !chosen || reason.until < chosen)) return reason
  return { until: chosen || endless, shown: chosen, free: reason?.free }
}

/** An offline device goes on opening as it was told before. */
function heard(w: Records, device: Doc, kind: Access, key: Doc) {
  const term = termOf(w, device, key)
  if (device.status === 1 || onPhones.includes(kind)) return term
  const told = termOf(w, device, { ...key, givenTo: undefined, phone: '' })
  return told.until > term.until ? told : { ...term, shown: told.shown > w.now ? told.shown : term.shown }
}

/** Everything of a kind that opens a door, now or later, or what of some does so, with the days that it has now. */
export const accesses = (w: Records, device: Doc, kind: Access, some = w.by(kind, 'fkDeviceId', device.id)): Doc[] =>
  some.flatMap((key) => {
    const { until, shown, free = '' } = heard(w, device, kind, key)
    if (until <= w.now) return []
    const [start, end] = times[kind] as [string, string]
    const isLater = free > w.now && !(key[start] > free)
    return { ...key, [end]: shown > w.now ? shown : '', ...(isLater && { [start]: free }) }
  })

export const hasBegun = ({ starttime, startTime = starttime }: Doc, now: string) => !startTime || startTime <= now

/** Those who live behind a door, or will, and have not left, also not before something begins. */
const staying = (w: Records, stays: readonly Stay[], start = '') =>
  stays.filter(({ until }) => until > w.now && until > start)
const residents = (w: Records, room?: string) => (room ? staying(w, staysIn(w, room)) : [])

/** Where a number is that of a tenant, their stay behind the door, or at a gate the first of all. */
function stayOf(w: Records, phone: string, room?: string, start?: string): Stay | undefined {
  const stays = tenantsWith(w, phone).flatMap((tenant) => staysOf(w, tenant, room))
  return staying(w, stays, start).toSorted((a, b) => (a.from < b.from ? -1 : 1))[0]
}
/** Whose lease it is on a day: who signed the next one under another name may turn out to be somebody else. */
function tenantOn(w: Records, { leases }: Stay, day: string) {
  const signed = leases.map((id) => w.need('RentAgreement', id))
  return String((signed.findLast(({ begDate }) => begDate <= day) ?? signed[0]!).fkTenantId)
}
/** By which of their records somebody lives behind a door, whatever they got a key for. */
export function homeOf(w: Records, device: Doc, phone: string) {
  const stay = stayOf(w, phone, roomBehind(w, device))
  return stay && tenantOn(w, stay, w.today)
}
const memberWith = (w: Records, phone?: string) =>
  phone ? w.by('EnterpriseEmp', 'mobile', phone).find(inUse) : undefined

const daysOf = (w: Records, { name, from, shown, until }: Stay): TenantDays => ({
  name,
  start: from > w.today ? `${from} 00:00:00` : '',
  end: [shown, until].find((end) => end > w.now && end < endless) ?? '',
  leaves: until < endless ? until : '',
})
/** For whom something may be given at a door, whoever has the room first, and the days that are theirs. */
export function daysAt(w: Records, device: Doc, phone = ''): TenantDays[] {
  const room = roomBehind(w, device)
  const own = stayOf(w, phone, room)
  return (own ? [own] : residents(w, room)).map((stay) => daysOf(w, stay))
}

/** Whose something is, since when, and whether it lasts as long as they have to do with the door. */
type Cause = Partial<Pick<Doc, 'givenTo' | 'givenOn' | 'asLong'>>

/** Lists show until when something opens a door now. Whoever saves it as it is has not chosen that. */
const storedTimes = (w: Records, { id }: Doc) =>
  Object.fromEntries(Object.entries(w.find(id)!.doc).filter(([field]) => /^(start|end)time$/i.test(field)))

/** What is given, and when it opens a door. Some forms ask for the end alone. */
interface Given {
  phone?: unknown
  start?: unknown
  until?: unknown
}

/**
 * The cause of what is given or changed now. A person is known by their number, unless it begins after they have left.
 * Anything else belongs to those in whose days it opens the door, or to the office.
 */
export function causeOf(w: Records, device: Doc, given: Given, before?: Doc): Cause {
  const text = (value: unknown) => String(value ?? '')
  const [phone, start, until] = [text(given.phone), text(given.start), text(given.until)]
  const { givenTo, phone: known = '', ...times }: Partial<Doc> = before ?? {}
  const { startTime = '', starttime = startTime, endTime = '', endtime = endTime } = times
  const isAsBefore = known === phone && endtime === until && (given.start === undefined || starttime === start)
  if (givenTo !== undefined && isAsBefore) return storedTimes(w, before!)
  const room = roomBehind(w, device)
  const member = memberWith(w, phone)
  const tenants = residents(w, room).map((stay) => ({ ...daysOf(w, stay), stay }))
  const stay = stayOf(w, phone, room, start) ?? (member ? undefined : whoseTimes(tenants, start, until)?.stay)
  return {
    givenTo: stay ? tenantOn(w, stay, start > w.now ? start : w.today) : (member?.id ?? ''),
    givenOn: w.now,
    asLong: !until || !isPicked(until) || Boolean(stay && isProposed(daysOf(w, stay), until)),
  }
}

/** Whoever takes a key that was sent has it for a reason of their own, or for the one for which it was sent. */
export function causeOfTaking(w: Records, device: Doc, phone: string, link: Doc) {
  const { givenTo, givenOn, asLong, starttime: start, endtime: until } = link
  const isKnown = stayOf(w, phone, roomBehind(w, device), start) ?? memberWith(w, phone)
  return isKnown ? causeOf(w, device, { phone, start, until }) : { givenTo, givenOn, asLong }
}
