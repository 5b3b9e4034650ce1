import { contractStates, tenantFields, type ContractRoom } from '../../src/records/contract'
import { isPickedTime, isPresetEnd, tenantByTimes, type TenantDays } from '../../src/records/device'
import { roomTypes } from '../../src/records/room'
import type { RentTenant } from '../../src/records/tenant'
import { addDays } from '../../src/records/term'
import { ensureList } from '../../src/utils/groupBy'
import { everyRecord } from '../kernel/group'
import { inUse, isGiven } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'
import type { Contract } from './stored'

// Each key, card and code has an owner: a tenant, whose flatmates share the term, a member, or the office. It is valid
// while its owner has a reason to use the door. Nothing is written when they leave: terms are computed from the leases
// at each request, so they follow a renewal, a postponed or revoked end, and a deleted draft.

/** The kinds of access. Phone keys are known to the service alone, all others to the devices. */
export type Access = 'DoorKey' | 'SharedKey' | 'LockCode' | 'DoorCard' | 'Fingerprint' | 'Face'
const kindsOnPhones: Access[] = ['DoorKey', 'SharedKey']
/** the fields with the first and last moment of each kind */
const timeFields = {
  DoorKey: ['starttime', 'endtime'],
  SharedKey: ['starttime', 'endtime'],
  DoorCard: ['startTime', 'endtime'],
  LockCode: ['startTime', 'endTime'],
  Fingerprint: ['startTime', 'endTime'],
  Face: ['startTime', 'endTime'],
} satisfies Record<Access, [string, string]>

const endless = '9999-12-31 23:59:59'
const endOfDay = (day?: string) => (day ? `${day} 23:59:59` : endless)

/** the end of a term, and the end that users see: none for tenants who stay on after their lease has run out */
interface AccessTerm {
  until: string
  shown: string
  /** when the former tenants have left; nobody else gets in before */
  free?: string
  /** the time at which its end was entered, which may lie after it */
  entered?: string
}
const endedTerm: AccessTerm = { until: '', shown: '' }
/** Leaves out `free`, since at a gate nobody waits for others to leave. */
function latestTerm(terms: readonly AccessTerm[]): AccessTerm | undefined {
  const last = terms.toSorted((a, b) => (a.until < b.until ? -1 : 1)).at(-1)
  return last && { until: last.until, shown: last.shown, entered: last.entered }
}

/** The tenants of a room during consecutive leases. */
export interface Stay extends AccessTerm {
  name: string
  /** first day */
  from: string
  /** ids of their records, and names with phone or identity numbers */
  tenants: string[]
  /** those who are named in the leases */
  signers: string[]
  leases: string[]
  /** for a tenant who was replaced in the lease: when that was entered. At gates, only later access counts. */
  replaced?: string
}

function allStays(leases: readonly Contract[]) {
  const byRoom = new Map<string, Stay[]>()
  const byTenant = new Map<string, Stay[]>()
  const begun = leases.filter(({ begDate, abortDate }) => !abortDate || abortDate >= begDate)
  for (const lease of begun.toSorted((a, b) => (a.begDate < b.begDate ? -1 : 1)))
    for (const { fkHousingId } of lease.housingFormList as ContractRoom[])
      moveIn(ensureList(byRoom, String(fkHousingId)), lease, String(fkHousingId))
  const entryOf = (stay: Stay, tenant: string) =>
    leases.find(({ id, formerTenants }) => stay.leases.includes(id) && formerTenants?.includes(tenant))!
  // tenants who have changed rooms weren't entered by mistake
  const hasMoved = ({ replaceAgreementId }: Contract, tenant: string) =>
    Boolean(replaceAgreementId) &&
    leases.some((before) => before.id === replaceAgreementId && signersOf(before).includes(tenant))
  for (const stay of [...byRoom.values()].flat())
    for (const tenant of new Set(stay.tenants)) {
      const entry = stay.signers.includes(tenant) ? undefined : entryOf(stay, tenant)
      const isReplaced = entry && !hasMoved(entry, tenant)
      ensureList(byTenant, tenant).push(isReplaced ? { ...stay, replaced: entry.createTime } : stay)
    }
  return { byRoom, byTenant }
}

/**
 * The identifiers of a lease's tenant. A tenant who was entered a second time is recognised by the name together with a
 * phone or identity number.
 */
const signersOf = ({ fkTenantId, fkTenantName: name, fkTenantTel, fkTenantIdno }: Partial<Contract>): string[] => [
  String(fkTenantId),
  ...[keyPhone({ fkTenantTel }), fkTenantIdno].flatMap((number) => (name && number ? `${name} ${number}` : [])),
]

export const hasSameTenant = (lease: Partial<Contract>, other: Contract) =>
  signersOf(lease).some((one) => signersOf(other).includes(one))

/**
 * Like `hasSameTenant`, but also compares the current names and numbers, which may have been corrected since one of the
 * leases was signed.
 */
export function hasSameTenantNow(w: Records, lease: Partial<Contract>, other: Contract) {
  const known = <Lease extends Partial<Contract>>(one: Lease): Lease[] => {
    const tenant = w.get('RentTenant', one.fkTenantId)
    return tenant ? [one, { ...one, ...tenantFields(tenant as Doc & RentTenant) }] : [one]
  }
  return known(lease).some((one) => known(other).some((another) => hasSameTenant(one, another)))
}

/**
 * Adds a lease to the stays of a room. Tenants leave on the day of an early end, or when the next ones come, not when a
 * lease runs out: many renew late, and would stand outside their home. Between two leases of the same tenants the room
 * stays open to them, even after an early end, since they may live on there. The price: guests who have left can open it
 * again as soon as there is a draft for their next stay, unless their keys are deleted.
 *
 * A renewal may have another name, mostly that of a partner who lives there, so former keys stay valid; but after an
 * early end, a "renewal" is only a quick way to enter the next tenants' lease.
 */
function moveIn(stays: Stay[], lease: Contract, roomId: string) {
  const { id, status, begDate, endDate, abortDate, vacated, formerTenants = [], fkTenantName: name = '' } = lease
  const signers = signersOf(lease)
  const until = vacated?.[roomId] ?? endOfDay(abortDate)
  const term = { until, entered: lease.abortTime || undefined, shown: until < endless ? until : endOfDay(endDate) }
  const before = stays.at(-1)
  const isSame = before && signers.some((one) => before.signers.includes(one))
  const renews = before?.until === endless && before.leases.includes(lease.reletAgreementId!)
  const dayBefore = endOfDay(addDays(begDate, -1))
  const leftAt = before && (before.until < dayBefore ? before.until : dayBefore)
  // a draft doesn't end the stay of others, unless it was unlocked after its tenants had moved in
  if (status !== contractStates.draft || begDate <= (lease.unlockedOn?.[roomId] ?? ''))
    for (const one of stays) {
      if (one.until > dayBefore) one.until = dayBefore
      if (one.shown > dayBefore) one.shown = dayBefore
    }
  if (before && (isSame || renews)) {
    Object.assign(before, term)
    before.tenants.push(...signers, ...formerTenants)
    before.signers.push(...signers)
    before.leases.push(id)
    return
  }
  const free = leftAt && `${addDays(leftAt.slice(0, 10), 1)} 00:00:00`
  const tenants = [...signers, ...formerTenants.filter((one) => !before?.signers.includes(one))]
  stays.push({ ...term, free, name, from: begDate, tenants, signers, leases: [id] })
}

const stays = (w: Records) => w.fold('RentAgreement', everyRecord, '', allStays)
/** The stays in a room, past, current and future, in order. */
export const staysIn = (w: Records, roomId: unknown) => stays(w).byRoom.get(String(roomId)) ?? []

/** The room behind a door; undefined for gates and lobbies, which are for all tenants. */
function roomBehind(w: Records, { fkHousingId }: Doc) {
  const room = w.get('RentHousing', fkHousingId)
  return room?.type === roomTypes.forLetting ? room.id : undefined
}

const staysOf = (w: Records, tenant: string, room?: string) =>
  room ? staysIn(w, room).filter(({ tenants }) => tenants.includes(tenant)) : (stays(w).byTenant.get(tenant) ?? [])

/** The first mobile number in a text, which may also have a second one or a landline; else ''. */
export const mobileIn = (tel: unknown) =>
  String(tel ?? '')
    .match(/(?:^|\D)(?:86[\s-]?)?(1[3-9]\d(?:[\s-]?\d{4}){2})(?!\d)/)?.[1]!
    .replace(/[\s-]/g, '') ?? ''
/** The number to which the keys of a tenant are issued, by their record or a lease. */
export const keyPhone = ({ tel, fkTenantTel = tel }: Partial<Doc>): string => mobileIn(fkTenantTel) || fkTenantTel

/** All tenants with this phone number, which several may share. */
const tenantsWith = (w: Records, phone?: string) =>
  phone
    ? [
        ...w.by('RentAgreement', keyPhone, phone).map(({ fkTenantId }) => String(fkTenantId)),
        ...w.by('RentTenant', keyPhone, phone).map(({ id }) => id),
      ]
    : []

/** Also if the access was issued before their lease was entered. */
export const belongsToTenants = (w: Records, tenants: readonly string[], { givenTo, phone }: Doc) =>
  [givenTo, ...tenantsWith(w, phone)].some((tenant) => tenants.includes(tenant))

/** Whether a member is in the team, perhaps with another record: people are known by phone number and name. */
const isInTeam = (w: Records, { mobile, name }: Doc) =>
  w.by('EnterpriseEmp', 'mobile', mobile).some((one) => inUse(one) && one.name === name)

/**
 * The term for which a key's holder has a reason to use the door. Undefined if there is none but the time chosen for
 * the key.
 */
function holderTerm(
  w: Records,
  device: Doc,
  { createTime, givenTo, givenOn = createTime, sentBy, phone, sharedWith = [], ...times }: Doc,
): AccessTerm | undefined {
  const { startTime = '', starttime = startTime, endTime, endtime = endTime } = times
  const room = roomBehind(w, device)
  /** a stay that ended before the key was issued isn't its reason; the end of a deleted lease is unknown */
  const since = ({ until }: AccessTerm) => !until || (until >= givenOn && until >= starttime)
  const isOwn = ({ replaced = '' }: Stay) => replaced <= givenOn
  const [member, sender] = [givenTo, sentBy].map((id) => w.get('EnterpriseEmp', id))
  // a company moves to another team with its doors, but not with its staff
  if (sender && !isInTeam(w, sender)) return endedTerm
  // holders who got it before their lease was entered are recognised by their number
  const phones: string[] = [phone, ...Object.keys(member?.formerPhones ?? {})]
  // a tenant without a lease here may have been entered again with it, and is recognised by name and number
  const again = staysOf(w, givenTo, room).length ? undefined : w.get('RentTenant', givenTo)
  const owners: string[] = again ? signersOf(tenantFields(again as Doc & RentTenant)) : givenTo ? [givenTo] : []
  const tenants = [...new Set([...owners, ...phones.flatMap((one) => tenantsWith(w, one))])]
  const terms: (AccessTerm & Partial<Stay>)[] = tenants.flatMap((tenant) => {
    const stays = staysOf(w, tenant, room).filter((stay) => since(stay) && isOwn(stay))
    // tenants who return to a room after others need new keys
    return room ? stays.slice(0, 1) : stays
  })
  // a colleague's key to a room that they rent, or have taken over from their partner, ends with the lease; other leases
  // may name their number, too
  const rents = ({ signers = [], from = '' }: Partial<Stay>) =>
    from <= w.today && signers.some((one) => one.startsWith(`${member!.name} `))
  if (member && isInTeam(w, member) && !(room && terms.some(rents))) return { until: endless, shown: '' }
  // an end that was entered before the key was issued belongs to a former lease
  const ended = ({ entered = '' }: AccessTerm) => entered >= givenOn
  const none = givenTo ? { ...endedTerm, entered: staysOf(w, givenTo).findLast(ended)?.entered } : undefined
  if (room) return terms.find(({ until }) => until > w.now) ?? terms[0] ?? none
  if (!member && memberWith(w, phone)) return { until: endless, shown: '' }
  // at a gate, flatmates are recognised by their key to a room, and get in as long as the tenant; so is a tenant who was
  // replaced in the lease, but lives there
  const isFlatmate = !givenTo || tenants.some((tenant) => !staysOf(w, tenant).every(isOwn))
  const keys = phone && isFlatmate ? w.by('DoorKey', 'phone', phone) : []
  const others = keys.flatMap((key) => {
    const door = w.get('Device', key.fkDeviceId)
    if (!key.status || !key.givenTo || !door || !roomBehind(w, door)) return []
    const term = keyTerm(w, device, { ...key, phone: '', starttime: '' })
    const start: string = key.starttime || key.createTime
    // guests with a key for some hours don't live there, so their key to the gate doesn't end with it
    const lives = key.asLong || key.endtime > endOfDay(addDays(start.slice(0, 10), 1))
    const hasBegun = lives || !(key.starttime > w.now)
    // access that was issued before the end was entered still belongs to the stay
    const { until, entered = until || endless } = term
    return since({ ...term, until: entered > until ? entered : until }) && hasBegun ? { ...term, lives } : []
  })
  // with keys to several homes, the one that lasts longest counts at the gate
  if (others.some(({ lives }) => lives)) terms.push(...others)
  const own = latestTerm(terms) ?? none
  if (own) return own
  // holders of a shared link get in as long as the last tenant who accepted it, but not longer than the link said; so do
  // tenants who were replaced in their only lease, with a key that is older
  const onlyReplaced = tenants.filter((tenant) => !staysOf(w, tenant).some(isOwn))
  const shared = latestTerm([
    ...(sharedWith as string[]).flatMap((tenant) => {
      const stays = staysOf(w, tenant)
      const own = stays.filter(isOwn)
      // without any, they accepted it while the lease was theirs
      return own.length ? own : stays
    }),
    ...onlyReplaced.flatMap((tenant) => staysOf(w, tenant).filter(since)),
  ])
  return shared && (endtime || endless) >= shared.until ? shared : undefined
}

/**
 * The term of a key. An end that somebody chose counts, unless the reason to use the door ends before. Any other key
 * ends with the reason.
 */
function keyTerm(w: Records, device: Doc, key: Doc): AccessTerm {
  const { endTime = '', endtime: chosen = endTime, asLong } = key
  const reason = holderTerm(w, device, key)
  if (reason && (asLong || !chosen || reason.until < chosen)) return reason
  return { until: chosen || endless, shown: chosen, free: reason?.free }
}

/** Whether the team's devices are simulated, which only those of the sample are. No maker's platform is connected. */
export const simulatesDevices = (w: Records) => w.of('').by('SampleKey', 'value', w.team).length > 0
/** Whether a device gets new terms, and forgets access that was deleted. */
export const isReached = (w: Records, { status }: Doc) => status === 1 && simulatesDevices(w)

/**
 * An offline device keeps the term that it got last. Without a platform, a device knows only the times that somebody
 * has set on it. The access stays listed until that end, even if the tenant has left, since it still opens the door.
 */
function termAtDevice(w: Records, device: Doc, kind: Access, key: Doc) {
  const term = keyTerm(w, device, key)
  if (kindsOnPhones.includes(kind) || isReached(w, device)) return term
  const chosenTerm = keyTerm(w, device, { ...key, givenTo: undefined, phone: '' })
  if (!simulatesDevices(w)) return chosenTerm
  return chosenTerm.until > term.until
    ? chosenTerm
    : { ...term, shown: chosenTerm.shown > w.now ? chosenTerm.shown : term.shown }
}

/** The access of a kind that opens a door now or later, or those of `some`, with their current terms. */
export const validAccess = (w: Records, device: Doc, kind: Access, some = w.by(kind, 'fkDeviceId', device.id)): Doc[] =>
  some.flatMap((key) => {
    const { until, shown, free = '' } = termAtDevice(w, device, kind, key)
    if (until <= w.now) return []
    const [start, end] = timeFields[kind] as [string, string]
    const isLater = free > w.now && !(key[start] > free)
    return { ...key, [end]: shown > w.now ? shown : '', ...(isLater && { [start]: free }) }
  })

/**
 * The cards of a device, also those whose own end has passed, with that end, so that they can be renewed. If a number was
 * entered again, the valid card counts, or else the last one. Cards of former tenants aren't included.
 */
export function cardsAt(w: Records, device: Doc): Doc[] {
  const all = w.by('DoorCard', 'fkDeviceId', device.id)
  const isPast = (card: Doc) => isGiven(card.endtime) && card.endtime <= w.now
  const lives = (card: Doc) => (holderTerm(w, device, card)?.until ?? endless) > w.now
  const past = all.filter((card) => isPast(card) && lives(card))
  const byNumber = new Map([...past, ...validAccess(w, device, 'DoorCard', all)].map((card) => [card.cardsn, card]))
  return [...byNumber.values()].sort((a, b) => (a.id < b.id ? -1 : 1))
}

export const hasBegun = ({ starttime, startTime = starttime }: Doc, now: string) => !startTime || startTime <= now

/** The stays that have ended neither now nor by `start`. */
const lastingStays = (w: Records, stays: readonly Stay[], start = '') =>
  stays.filter(({ until }) => until > w.now && until > start)
const lastingStaysIn = (w: Records, room?: string) => (room ? lastingStays(w, staysIn(w, room)) : [])

/** The stay of the tenant with this phone number behind the door; at a gate, the first one. */
function stayByPhone(w: Records, phone: string, room?: string, start?: string): Stay | undefined {
  const stays = tenantsWith(w, phone).flatMap((tenant) => staysOf(w, tenant, room))
  return lastingStays(w, stays, start).toSorted((a, b) => (a.from < b.from ? -1 : 1))[0]
}
/** A renewal under another name may have another tenant. */
function tenantOn(w: Records, { leases }: Stay, day: string) {
  const signed = leases.map((id) => w.need('RentAgreement', id))
  return String((signed.findLast(({ begDate }) => begDate <= day) ?? signed[0]!).fkTenantId)
}
/**
 * The tenant record by which the holder of a phone number lives behind a door, for whatever reason a key was issued.
 */
export function tenantBehind(w: Records, device: Doc, phone: string) {
  const stay = stayByPhone(w, phone, roomBehind(w, device))
  return stay && tenantOn(w, stay, w.today)
}
const memberWith = (w: Records, phone?: string) =>
  phone ? w.by('EnterpriseEmp', 'mobile', phone).find(inUse) : undefined

const tenantDays = (w: Records, { name, from, shown, until }: Stay): TenantDays => ({
  name,
  start: from > w.today ? `${from} 00:00:00` : '',
  end: [shown, until].find((end) => end > w.now && end < endless) ?? '',
  leaves: until < endless ? until : '',
})
/** The tenants to whom access may be issued at a door, with their days. */
export function tenantDaysAt(w: Records, device: Doc, phone = ''): TenantDays[] {
  const room = roomBehind(w, device)
  const own = stayByPhone(w, phone, room)
  return (own ? [own] : lastingStaysIn(w, room)).map((stay) => tenantDays(w, stay))
}

/**
 * The beginning of new access. If nobody has chosen one, it is now: the preset one is the phone's time, and with a clock
 * that is ahead, the access would open nothing yet. Midnight is preset for the first day of a future tenant, which stays
 * even if their lease was changed meanwhile: until then somebody else may live there.
 */
export const accessStart = (w: Records, start: string | undefined) =>
  !start || start <= w.now || isPickedTime(start) || start.endsWith(' 00:00:00') ? start : w.now

/** The owner of access, since when, and whether it lasts as long as they have a reason to use the door. */
type Cause = Partial<Pick<Doc, 'givenTo' | 'givenOn' | 'asLong'>>

/** The stored times of access. Lists show computed ones, so saving them unchanged must not store these. */
const storedTimes = (w: Records, { id }: Doc) =>
  Object.fromEntries(Object.entries(w.find(id)!.doc).filter(([field]) => /^(start|end)time$/i.test(field)))

/** The access to be issued, with its times. Some forms have only the end. */
interface NewAccess {
  phone?: unknown
  start?: unknown
  until?: unknown
}

/**
 * Determines the owner of new or changed access. A person is recognised by their phone number, unless it begins after
 * they have left. All else belongs to the tenants in whose days it is valid, or to the office.
 */
export function accessCause(w: Records, device: Doc, given: NewAccess, before?: Doc): Cause {
  const text = (value: unknown) => String(value ?? '')
  const [phone, start, until] = [text(given.phone), text(given.start), text(given.until)]
  const { givenTo, phone: known = '', ...times }: Partial<Doc> = before ?? {}
  const { startTime = '', starttime = startTime, endTime = '', endtime = endTime } = times
  const isAsBefore = known === phone && endtime === until && (given.start === undefined || starttime === start)
  if (givenTo !== undefined && isAsBefore) return storedTimes(w, before!)
  const room = roomBehind(w, device)
  const member = memberWith(w, phone)
  const tenants = lastingStaysIn(w, room).map((stay) => ({ ...tenantDays(w, stay), stay }))
  const stay = stayByPhone(w, phone, room, start) ?? (member ? undefined : tenantByTimes(tenants, start, until)?.stay)
  return {
    givenTo: stay ? tenantOn(w, stay, start > w.now ? start : w.today) : (member?.id ?? ''),
    givenOn: w.now,
    asLong: !until || !isPickedTime(until) || Boolean(stay && isPresetEnd(tenantDays(w, stay), until)),
  }
}

/**
 * Determines the owner of a key that somebody accepts from a link: themselves if they are a tenant or member, else the
 * link's owner.
 */
export function acceptedKeyCause(w: Records, device: Doc, phone: string, link: Doc) {
  const { givenTo, givenOn, asLong, starttime: start, endtime: until } = link
  const isKnown = stayByPhone(w, phone, roomBehind(w, device), start) ?? memberWith(w, phone)
  return isKnown ? accessCause(w, device, { phone, start, until }) : { givenTo, givenOn, asLong }
}
