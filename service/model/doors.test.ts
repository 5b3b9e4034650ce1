// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { accessApplyApi } from '../../src/api/accessApplyApi'
import { deviceApi } from '../../src/api/deviceApi'
import { leaseApi } from '../../src/api/leaseApi'
import { mobileApi } from '../../src/api/mobileApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../src/api/workOvertimeApi'
import { openService, type TestService } from '../../tests/service'
import { sampleLogins } from '../kernel/sample'
import type { Doc } from '../kernel/store'
import { hasBegun, validAccess, type Access } from './access'
import { deleteDraft, lockContract, storeContract, unlockContract } from './contracts'
import { holderName, leaseEndWarning, setVacated } from './doors'
import { endContract, revokeEnd } from './endings'
import { endMembership, joinTeam } from './membership'

/**
 * These serial numbers tell the results of `inside()` apart: a phone key at the door shows as a
 * bare phone number, a code at the lock as its digits, and a phone key at the gate as a phone
 * number after the word gate. The setup moves only the lock to the room.
 */
const [door, lockSerial, gate] = ['MJ20260301', 'MS20260302', 'MJ20260311']
/** the phone numbers of a room's tenants and of their flatmates */
const tenants = { old: '13511120460', next: '13911120452' }
/**
 * No lease names these people in most stories, so the tests can follow what happens to keys whose
 * holders are connected to a tenant only through the room and the time.
 */
const flatmates = { old: '13611120461', next: '13911120462' }
const codes = { old: '1111', next: '2222', office: '3333' }

/**
 * These are filled in before each test. The tables of cases are built earlier, when the module
 * loads, so whatever uses these variables there has to sit inside a function that runs during the
 * test.
 */
let service: TestService
let w: TestService['w']
let does: TestService['does']
let room: Doc
/**
 * The device is looked up at each call because tests change its room and status in between. The
 * exclamation mark only silences the type check: with an unknown serial number, the next property
 * access would throw.
 */
const device = (sn: string) => w.by('Device', 'sn', sn)[0]!
// Tests move the clock, sign leases and leave keys behind, so each begins with a service opened
// here. The room has to be read before the changes below, which need its id.
beforeEach(async () => {
  service = await openService()
  ;({ w, does } = service)
  room = w.need('RentHousing', service.id('room.vacant'))
  does(() => {
    // one room has a controller and a lock, and nobody has a key yet
    w.put('Device', device(lockSerial).id, { fkHousingId: room.id })
    // The expectations compare complete lists, so a key or code left over from the sample data
    // would make them fail. Afterwards `inside()` can show only what a test has given out itself.
    for (const kind of ['DoorKey', 'LockCode', 'DoorCard', 'Fingerprint'])
      for (const { id } of w.all(kind)) w.remove(kind, id)
  })
})

/** A lease of the room, in force unless it is a draft. */
function sign(tel: string, begDate: string, endDate: string, fields = {}, draft = false) {
  // The sample lease supplies the many terms that a contract form needs. Its ids are blanked below
  // so that a new lease is stored, and `tel` serves as tenant id, phone number and name at once.
  // Tests that need these to differ override them through `fields`.
  const form = service.ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.main') })
  const terms = {
    ...form,
    id: '',
    fkPredId: '',
    fkCompanyId: room.fkCompanyId,
    fkTenantId: tel,
    fkTenantTel: tel,
    fkTenantName: tel,
  }
  return does(() => {
    // The order matters: `fields` comes last and so replaces whatever stands above it, such as the
    // rooms, the tenant or the blank id. With the id of an existing lease, the same helper
    // rewrites that lease instead of adding one, which `renames`, `passOn` and `mistakes` use.
    const lease = storeContract(w, 'lease', {
      ...terms,
      housingFormList: [{ fkHousingId: room.id }],
      begDate,
      endDate,
      ...fields,
    })
    return draft ? lease : lockContract(w, 'lease', lease.id)
  })
}
/**
 * The abort date is the last day on which the tenant still gets in. With 2026-12-23, the cases
 * below expect open doors on the 23rd and closed ones on the 24th. A second call with another date
 * moves the end.
 */
const ends = (lease: Doc, abortDate: string) => does(() => endContract(w, 'lease', lease.id, { abortDate }))

/** Saves a requested or issued key as the list shows it, but for these fields. */
function saveKey(query: { sn: string; username?: string; status?: number }, fields = {}) {
  // Only the first row is taken, so the query must single out the key that is meant. `giveKey`
  // narrows it by phone number; the stories that save an issued key again ask for status 1
  // instead.
  const [row] = service.ask(deviceApi.applyList, query)
  service.ask(deviceApi.addcard, { ...row, ...fields, isAudit: true })
}
/** Requests a key, and grants it as proposed. */
function giveKey(sn: string, phone: string, until = '2027-12-22 09:00:00', starttime = w.now) {
  // Default parameters are evaluated at each call, so a key starts at the time the test clock
  // shows then. Passing undefined for `until` gives the default end in December 2027, which
  // several tests go beyond to see whether a lease has prolonged the key.
  const days = { starttime, endtime: until }
  // The request is written straight to the store, but the grant in `saveKey` goes through the
  // service, so the service's own handling of the times and the holder is part of what the tests
  // check.
  does(() => w.add('DoorKey', { name: phone, phone, status: 0, ...days, fkDeviceId: device(sn).id }))
  saveKey({ sn, username: phone })
}
/**
 * The end comes before the start in the parameters, since most codes here start at once. The
 * holder isn't named anywhere in the call, so only times and room can connect a code with a
 * tenant.
 */
const giveCode = (pwd: string, end_time: string, start_time = w.now) =>
  service.ask(deviceApi.pwdaddVtwo, { device_sn: lockSerial, pwd, start_time, end_time })

/** the messages to the administrator about doors */
const warnings = (): string[] =>
  w
    .by('Message', 'toId', w.member!.id)
    .filter(({ header }) => header === '门禁待处理')
    .map(({ message }) => message)

/** the keys and codes that work now, at the room and, marked so, at the gate */
function inside() {
  // `validAccess` alone isn't enough, as it also lets through keys that begin later. The second
  // filter leaves those out: a key from the 26th at 08:00 must not count on the 23rd.
  const good = (sn: string, kind: Access) => validAccess(w, device(sn), kind).filter((key) => hasBegun(key, w.now))
  return [
    ...good(door, 'DoorKey').map(({ phone }) => phone),
    ...good(lockSerial, 'LockCode').map(({ pwd }) => pwd),
    ...good(gate, 'DoorKey').map(({ phone }) => `gate ${phone}`),
  ].sort()
}
/**
 * This is the complete set for one household: two phones at the door, one code at the lock and two
 * phones at the gate. It is sorted like the result of `inside()`, so the two arrays can be
 * compared directly.
 */
const waysOf = (who: 'old' | 'next') =>
  [tenants[who], flatmates[who], codes[who], `gate ${tenants[who]}`, `gate ${flatmates[who]}`].sort()

/**
 * The next lease starts on the 27th while the former one runs until the 25th, which leaves the
 * 26th free. The cases rely on this gap: unless the former lease was ended, its people still get
 * in on the 26th and stop only when the next tenant's first day comes.
 */
const nextLease = (draft = false, fields = {}) => sign(tenants.next, '2026-12-27', '2027-12-26', fields, draft)
/**
 * `deleteDraft` is meant for drafts, so callers sign with `draft` set to true. This and the
 * helpers around it take the lease as their argument, which lets the tables name them directly as
 * steps.
 */
const discards = ({ id }: Doc) => does(() => deleteDraft(w, 'lease', id))
/**
 * A renewal starts on the 26th, the day after the lease it refers to, and stays a draft. The cases
 * expect that such a draft already keeps the former keys working up to the 29th, even under
 * another tenant's name.
 */
const renews = (lease: Doc, tel: string) => sign(tel, '2026-12-26', '2027-12-25', { reletAgreementId: lease.id }, true)

/**
 * The lease is unlocked before its tenant can be rewritten. Signing again with its own id then
 * stores the changed name under the same lease and locks it.
 */
const renames = (lease: Doc) => {
  does(() => unlockContract(w, 'lease', lease.id))
  sign('13500000000', lease.begDate, lease.endDate, { id: lease.id })
}
/**
 * The draft renewal is found through its link to the former lease. It keeps its id, dates and
 * link, and only the tenant changes before it is locked. The link alone must therefore not keep
 * the former tenant's keys alive.
 */
const passOn = (lease: Doc) => {
  const { id, begDate, endDate, reletAgreementId } = w.by('RentAgreement', 'reletAgreementId', lease.id)[0]!
  return sign(tenants.next, begDate, endDate, { id, reletAgreementId })
}
/** The steps by day on a lease until the 25th, and the days on which its people get in. */
const cases: [name: string, steps: Record<number, (lease: Doc) => unknown>, days: string][] = [
  ['runs out', {}, '22 23 24 25 26 27 28 29'],
  ['had a lease under a wrong name', { 23: renames, 24: (lease) => ends(lease, '2026-12-26') }, '22 23 24 25 26'],
  ['leaves early', { 22: (lease) => ends(lease, '2026-12-23') }, '22 23'],
  ['leaves today', { 23: (lease) => ends(lease, '2026-12-23') }, '22 23'],
  ['leaves with the last day', { 22: (lease) => ends(lease, '2026-12-25') }, '22 23 24 25'],
  ['renews', { 22: (lease) => renews(lease, tenants.old) }, '22 23 24 25 26 27 28 29'],
  ['renews under another name', { 22: (lease) => renews(lease, '13500000000') }, '22 23 24 25 26 27 28 29'],
  [
    'puts it off',
    { 22: (lease) => ends(lease, '2026-12-23'), 23: (lease) => ends(lease, '2026-12-26') },
    '22 23 24 25 26',
  ],
  [
    'takes it back after the day',
    { 22: (lease) => ends(lease, '2026-12-23'), 25: ({ id }) => does(() => revokeEnd(w, 'lease', id)) },
    '22 23 25 26 27 28 29',
  ],
  ['is followed by the next tenant', { 22: () => nextLease() }, '22 23 24 25 26'],
  [
    'is ended when the next tenant lives there',
    { 22: () => nextLease(), 28: (l) => ends(l, '2026-12-25') },
    '22 23 24 25 26',
  ],
  [
    'is followed by the next tenant, whose lease is unlocked when they live there',
    { 22: () => nextLease(), 28: () => unlocksNext() },
    '22 23 24 25 26',
  ],
  [
    'is followed by the next tenant, whose first lease is still a draft',
    { 22: () => sign(tenants.next, '2026-12-26', '2026-12-26', {}, true) && nextLease() },
    '22 23 24 25 26',
  ],
  ['is to be followed by a draft', { 22: () => nextLease(true) }, '22 23 24 25 26 27 28 29'],
  [
    'leaves, and the next lease is made of theirs',
    { 22: (lease) => ends(lease, '2026-12-23') && nextLease(false, { reletAgreementId: lease.id }) },
    '22 23',
  ],
  [
    'does not renew after all, and the draft goes to the next tenant',
    { 22: (lease) => renews(lease, tenants.old), 27: (lease) => ends(lease, '2026-12-25') && passOn(lease) },
    '22 23 24 25 26',
  ],
  ['is followed by nobody after all', { 22: () => discards(nextLease(true)) }, '22 23 24 25 26 27 28 29'],
  ['gives the room back', { 24: () => vacate(), 26: () => letAgain() }, '22 23 26 27 28 29'],
]
/**
 * The cases call this, `vacate` and `letAgain` inside arrow functions because these constants have
 * no value yet when the array is built. Naming them directly there would throw when the module
 * loads. The tenant id can be searched by phone number because `sign` uses the number as the id.
 */
const unlocksNext = () =>
  does(() => unlockContract(w, 'lease', w.by('RentAgreement', 'fkTenantId', tenants.next)[0]!.id))
/**
 * Giving the room back stops the keys without ending the lease. In the last case the doors are
 * closed on the 24th and 25th and open again from the 26th, when `letAgain` takes the vacancy
 * back.
 */
const vacate = () => service.ask(leaseApi.setAgreementStatusRentHousing, { reqId: room.id })
const letAgain = () => does(() => setVacated(w, room.id, false))

// `test.for` hands over the whole row as one argument, unlike `test.each`, which spreads it. That
// is why the callback destructures an array.
test.for(cases)(
  'a tenant who %s can open all doors on the days of their lease only, like their flatmates',
  ([, steps, days]) => {
    const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
    // the flatmates got their key to the gate first
    for (const phone of [flatmates.old, tenants.old]) for (const sn of [gate, door]) giveKey(sn, phone)
    // The code is typed with the last second of the lease, yet when the lease merely runs out it
    // is expected to work until the 29th. So the end of a tenant's code follows the tenant's stay
    // and not just the typed date.
    giveCode(codes.old, '2026-12-25 23:59:59')
    // The filter is used for its side effects as well: the days must run upwards, since each moves
    // the clock and may carry out a step whose results last for the days after it.
    const got = [22, 23, 24, 25, 26, 27, 28, 29].filter((day) => {
      w.clock.set(`2026-12-${day} 10:00`)
      // The step runs after the clock was set and before the doors are tried, so its effect on the
      // same day is seen. The lease is read again because earlier steps may have changed it; on
      // days without a step, the optional call skips that lookup too.
      steps[day]?.(w.need('RentAgreement', lease.id))
      const who = inside()
      // On a given day either all five ways in work or none does. A mixture, such as a flatmate
      // who still opens the gate alone, fails here with the day in the message.
      expect(who, `on the ${day}th`).toEqual(who.length ? waysOf('old') : [])
      return who.length
    })
    expect(got.join(' ')).toBe(days)
  },
)

test('the next tenant’s keys work from their first day, even if the former lease is ended later', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  // The next tenant's key and code are given while the former lease is still running, and both
  // have to survive its end being entered twice, on the 27th and again on the 29th.
  const next = nextLease()
  giveCode(codes.old, '2026-12-26 23:59:59')
  giveKey(door, tenants.next)
  giveCode(codes.next, '2027-12-26 23:59:59')
  for (const day of ['2026-12-27', '2026-12-29']) {
    w.clock.set(day)
    expect(inside()).toEqual([codes.next, tenants.next].sort())
    ends(w.need('RentAgreement', lease.id), '2026-12-25')
  }
  // This is the counter-check: the keys that withstood the end of the former lease do stop with
  // their own, on the day after the 29th.
  ends(next, '2026-12-29')
  w.clock.set('2026-12-30')
  expect(inside()).toEqual([])
})

test('keys and codes given by the office stay valid until their own end, whoever moves in or out', () => {
  // Both ends, the 28th at 18:00, lie apart from the lease dates used below, and both were given
  // before these leases were signed. Deleting a draft and ending a lease on the 22nd must leave
  // them alone, so they are still good on the 28th and gone on the 29th.
  giveCode(codes.office, '2026-12-28 18:00')
  giveKey(door, flatmates.old, '2026-12-28 18:00')
  const office = [flatmates.old, codes.office].sort()
  discards(sign(tenants.old, '2026-12-01', '2026-12-25', {}, true))
  expect(inside()).toEqual(office)
  ends(sign(tenants.old, '2026-12-01', '2026-12-25'), '2026-12-22')
  w.clock.set('2026-12-28')
  expect(inside()).toEqual(office)
  w.clock.set('2026-12-29')
  expect(inside()).toEqual([])
})

test('a tenant’s key that is older than the lease ends with it, and codes of unknown holders are reported', () => {
  // Three kinds of holders are set up before the lease: the coming tenant, a code that names
  // nobody, and a colleague. The tenant's own keys must end with the lease, while the other two go
  // on.
  for (const sn of [gate, door]) giveKey(sn, tenants.next)
  giveCode(codes.office, '')
  giveKey(door, sampleLogins.member.phone)
  const lease = sign(tenants.next, '2026-12-22', '2027-12-21', {}, true)
  const query = { operaType: 1, dataType: 101, pageSize: 100 }
  const rows = service.ask(leaseApi.getPageListBatchOperaData, query).data101 as Doc[]
  const { openBefore } = rows.find(({ id }) => id === lease.id)!
  // The phone key counted here is the colleague's. The tenant's own key at the same door isn't
  // counted, since it is theirs to use after moving in.
  expect(openBefore).toMatch(/门锁”的1个密码在租客入住后仍能开门.*门禁”的1把手机钥匙在租客入住后仍能开门/)
  does(() => lockContract(w, 'lease', lease.id))
  // The pattern allows only one sentence, so it also proves that the colleague's key isn't
  // mentioned when the lease ends. Only the code is, because its holder is unknown.
  expect(leaseEndWarning(w, w.need('RentAgreement', lease.id))).toMatch(/^[^。]*的1个密码在租客离开后仍能开门[^。]*。$/)
  ends(lease, '2026-12-23')
  w.clock.set('2026-12-24')
  expect(inside()).toEqual([sampleLogins.member.phone, codes.office].sort())
})

test('a tenant with two records or two rooms is recognised by phone number', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  for (const phone of [flatmates.old, tenants.old]) for (const sn of [gate, door]) giveKey(sn, phone)
  giveCode(codes.old, '2026-12-25 23:59:59')
  // nobody has renewed it: the office has entered tenant and lease anew
  const again = { fkTenantId: 'again', fkTenantTel: `${tenants.old} 021-55556666`, fkTenantIdno: '' }
  const next = sign(tenants.old, '2026-12-26', '2027-12-25', again)
  w.clock.set('2026-12-27')
  expect(inside()).toEqual(waysOf('old'))
  // a child of theirs has another room, for which they have given their own number
  const other = { fkTenantId: 'child', fkTenantName: '小雨', housingFormList: [{ fkHousingId: spare().id }] }
  sign(tenants.old, '2026-12-01', '2027-12-25', other)
  // Once both leases of this room are ended, the door and the code are lost. The third lease, for
  // another room, still carries the same phone number and runs on, so the tenant's gate key
  // remains while the flatmate's goes.
  for (const one of [lease, next]) ends(one, '2026-12-25')
  expect(inside()).toEqual([`gate ${tenants.old}`])
})
test('flatmates and codes still open the door after the lease and its tenant were deleted and entered again', () => {
  const { id: fkTenantId } = does(() => w.add('RentTenant', { name: tenants.old, tel: tenants.old, status: 1 }))
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25', { fkTenantId }, true)
  for (const phone of [flatmates.old, tenants.old]) for (const sn of [gate, door]) giveKey(sn, phone)
  giveCode(codes.old, '2026-12-25 23:59:59')
  discards(lease)
  // The new lease has a different tenant id, as the phone number takes the place of the deleted
  // record's id. The keys were given under the first draft and must be picked up by the second
  // one.
  sign(tenants.old, '2026-12-01', '2026-12-25')
  expect(inside()).toEqual(waysOf('old'))
})

/** a second vacant room of the same company */
const spare = () =>
  w
    .by('RentHousing', 'type', room.type)
    .find(
      (one) =>
        one.id !== room.id && one.agreementStatus === room.agreementStatus && one.fkCompanyId === room.fkCompanyId,
    )!

test('codes for visitors keep their times when the tenant changes or renews', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  // The clock is set before the doors are read. As `inside()` sorts its result, the joined text is
  // a stable list of the codes that work at that moment.
  const codesOn = (time: string) => {
    w.clock.set(time)
    return inside().join()
  }
  giveCode('1001', '2026-12-25 12:00', '2026-12-25 09:00') // a craftsman, on the last day of the lease
  giveCode('1002', '2030-01-01 12:00') // their child
  giveCode('1006', '2026-12-27 12:00', '2026-12-26 09:00') // the cleaner, before anybody has entered that they leave
  ends(lease, '2026-12-25')
  giveCode('1003', '2026-12-28 12:00', '2026-12-26 17:22') // the painter, when they have left
  giveCode('1004', '2026-12-28 18:00', '2026-12-23 10:00') // somebody who shows the room, before and after
  const next = nextLease()
  giveCode('1005', '2027-12-26 23:59') // of the next tenant, with the day from the wheel
  // At 11:00 the craftsman's code runs, from 09:00 to 12:00, next to the open-ended one and the
  // one for showing the room. Two hours later only the craftsman's has run out.
  expect([codesOn('2026-12-25 11:00:00'), codesOn('2026-12-25 13:00:00')]).toEqual(['1001,1002,1004', '1002,1004'])
  // After the 25th, code 1002 is gone although it was typed until 2030, because it began during
  // the lease. Codes 1003 and 1006 start after the last day and are kept. On the 28th at 13:00,
  // 1003 has just ended at 12:00, while 1004 goes on until 18:00.
  expect([codesOn('2026-12-26 18:00:00'), codesOn('2026-12-28 13:00:00')]).toEqual(['1003,1004,1005,1006', '1004,1005'])
  sign(tenants.next, '2027-12-27', '2028-12-26', { reletAgreementId: next.id })
  // Code 1005 was typed until 23:59 on the last day, without the last 59 seconds. It must still
  // count as a code for the whole lease and so be carried on by the renewal.
  expect(codesOn('2028-06-01 22:00:00')).toBe('1005')
})

test.for([
  ['2026-12-28', '2026-12-26 12:00'], // before they leave
  ['2026-12-23', '2026-12-30 12:00'], // the end is entered after they have left
])('when a tenant leaves on %s, a cleaner keeps the gate key and a guest until %s loses it', (days) => {
  const [abortDate, until] = days as [string, string]
  const lease = sign(tenants.old, '2026-12-01', '2027-12-25')
  const [cleaner, guest] = ['13700000000', flatmates.old]
  giveKey(gate, cleaner)
  w.clock.set('2026-12-24 10:00')
  // Only the door key gets the end from the table; the gate key falls back to the default. The
  // guest's gate key must therefore end because of the room key or the lease, not through its own
  // date.
  for (const sn of [gate, door]) giveKey(sn, guest, sn === door ? until : undefined)
  giveKey(door, cleaner, '2026-12-25 01:00', '2026-12-24 22:00')
  // The cleaner's room key starts at 22:00, so at 10:00 only the gate key shows. That room key
  // lasts three hours over midnight, which marks its holder as somebody who doesn't live there.
  expect(inside()).toEqual([guest, `gate ${guest}`, `gate ${cleaner}`])
  ends(lease, abortDate)
  w.clock.set('2026-12-26 13:00')
  // In the first row the guest's room key ended an hour ago, while the lease still runs until the
  // 28th. In the second, the lease end on the 23rd cuts a key typed until the 30th. Either way the
  // gate key goes too, and the cleaner's stays.
  expect(inside()).toEqual([`gate ${cleaner}`])
  giveKey(gate, guest) // for another reason
  expect(inside()).toEqual([`gate ${guest}`, `gate ${cleaner}`])
})

test.each([
  ['is deleted', discards],
  [
    'ends before its first day',
    ({ id }: Doc) =>
      ends(
        does(() => lockContract(w, 'lease', id)),
        '2026-12-24',
      ),
  ],
])('a flatmate opens no door after the next lease of a tenant %s', (_, fallsThrough) => {
  // The lease is ended before the flatmate gets any key, so the keys can rest only on the draft
  // renewal. When that renewal is deleted, or ends before it has begun on the 26th, nothing may
  // keep them working.
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  ends(lease, '2026-12-22')
  w.clock.set('2026-12-23 10:00')
  const next = renews(lease, tenants.old)
  for (const sn of [door, gate]) giveKey(sn, flatmates.old)
  fallsThrough(next)
  w.clock.set('2026-12-27')
  expect(inside()).toEqual([])
})

test('when a lease ends, a cleaner with short-term room keys keeps the gate key, and a flatmate loses it', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  const cleaner = '13700000000'
  for (const phone of [cleaner, flatmates.old]) giveKey(gate, phone)
  giveKey(door, flatmates.old, '2030-01-01 12:00')
  giveKey(door, cleaner, '2026-12-22 12:00')
  giveKey(door, cleaner, '2026-12-24 12:00', '2026-12-24 09:00')
  // The clock jumps ahead only to look and goes back before the lease is ended. In January 2028
  // the default end has passed, so the flatmate's gate key works only because the lease prolongs
  // it, while the cleaner's isn't prolonged.
  w.clock.set('2028-01-05 10:00') // a key to the gate is proposed for a year
  expect(inside()).toEqual([flatmates.old, `gate ${flatmates.old}`])
  w.clock.set('2026-12-22 10:00')
  ends(lease, '2026-12-23')
  const [old, gates] = [flatmates.old, [`gate ${flatmates.old}`, `gate ${cleaner}`]]
  w.clock.set('2026-12-23 10:00')
  expect(inside()).toEqual([old, ...gates])
  w.clock.set('2026-12-24 10:00')
  // On this morning the cleaner's second room key would have run from 09:00 to 12:00, but it is
  // gone with the lease that ended on the 23rd. The gate key doesn't depend on it.
  expect(inside()).toEqual([`gate ${cleaner}`])
})

test('a helper in two rooms keeps the gate key after one tenant leaves, until the other room’s key ends', () => {
  const isSecond = (one: Doc) => one.id !== room.id && one.fkCompanyId === room.fkCompanyId && !one.agreementStatus
  const second = w.by('RentHousing', 'type', 2).find(isSecond)!.id
  // The lock now belongs to the second room. `inside()` reads only codes there, so phone keys at
  // that lock never appear in the lists themselves and show only through what they do to the gate
  // keys.
  does(() => w.put('Device', device(lockSerial).id, { fkHousingId: second }))
  const lease = sign(tenants.old, '2026-12-01', '2027-12-25')
  sign(tenants.next, '2026-12-01', '2027-12-25', { housingFormList: [{ fkHousingId: second }] })
  const helper = '13700000000'
  giveKey(gate, helper)
  giveKey(door, helper, '2027-06-01 12:00')
  giveKey(lockSerial, helper, '2027-03-01 12:00')
  giveKey(gate, flatmates.old)
  giveKey(door, flatmates.old, '2030-01-01 12:00')
  giveKey(lockSerial, flatmates.old, '2027-02-01 12:00', '2027-02-01 11:00') // for an hour, and not before
  ends(lease, '2026-12-30')
  w.clock.set('2027-01-02 10:00')
  // Both people lost the first room. The helper's key to the second room is running, so the gate
  // stays open for them; the flatmate's key there starts only in February, so until then their
  // gate key doesn't work.
  expect(inside()).toEqual([`gate ${helper}`])
  w.clock.set('2027-02-01 11:30')
  // During the one hour of the flatmate's key to the second room, the gate opens for them as well.
  // On the 2nd of March even the helper's key, which ended on the 1st, no longer supports the
  // gate.
  expect(inside()).toEqual([`gate ${flatmates.old}`, `gate ${helper}`])
  w.clock.set('2027-03-02 10:00')
  expect(inside()).toEqual([])
})

test('locking a renewal warns of codes that outlast the former lease and of keys that end with it', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  giveKey(door, flatmates.old, '2026-12-25 23:59:59')
  ends(lease, '2026-12-25')
  giveCode(codes.office, '2026-12-30 18:00', '2026-12-26 08:00')
  // Each question gets a draft of its own, which is deleted before the answer is returned, so one
  // question can't influence the next. The rows are fetched first because the draft has to be in
  // the list.
  const asked = (tel: string) => {
    const draft = renews(lease, tel)
    const rows = service.ask(leaseApi.getPageListBatchOperaData, { operaType: 1, dataType: 101, pageSize: 100 }).data101
    discards(draft)
    return rows.find(({ id }: Doc) => id === draft.id).openBefore
  }
  // For the same tenant only the code is named, which outlasts the former lease. With another
  // tenant in the next assertion, the flatmate's key is named too, since it ends with the former
  // lease although its holder might stay.
  expect(asked(tenants.old)).toMatch(/^“103门锁”的1个密码在租客续租后仍能开门[^。]*。$/)
  expect(asked(tenants.next)).toMatch(/门锁”的1个密码在租客入住后.*门禁”的1把手机钥匙随原合约失效[^。]*。$/)
  does(() => revokeEnd(w, 'lease', lease.id))
  giveKey(door, tenants.next) // the partner, who takes the lease over
  expect(asked(tenants.old)).toBe('')
  const stays = `在续租后仍能开门，${tenants.old}已搬走的请终止原合约。`
  // Two phone keys work at this door, but only one is counted: the partner is the tenant of the
  // renewal and isn't warned about. With the end taken back, the other key would go on, so the
  // text asks to end the former lease if its tenant has left.
  expect(asked(tenants.next)).toBe(`“1210门禁”的1把手机钥匙${stays}`)
  renews(lease, tenants.next)
  const left = () => leaseEndWarning(w, w.need('RentAgreement', lease.id))
  expect(left()).toMatch(/^“1210门禁”的1把手机钥匙随原合约失效[^。]*。$/)
  giveCode(codes.old, '2026-12-25 23:59:59')
  // While the lock is offline, a code in it can't be changed. A code that matched the lease and
  // would otherwise have ended with it must therefore be named as still working.
  does(() => w.put('Device', device(lockSerial).id, { status: 0 }))
  expect(left()).toMatch(/^“103门锁”的1个密码在租客离开后仍能开门[^。]*。“1210门禁”的1把手机钥匙随原合约失效/)
})

test('a code that is saved unchanged still follows the end of its lease', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  giveCode(codes.old, '2030-01-01 12:00')
  ends(lease, '2026-12-23')
  const [row] = service.ask(deviceApi.pwdListVtwo, { device_sn: lockSerial })
  // The list shows the shortened end, the 23rd, and not the typed year 2030. Sending this value
  // back unchanged must not turn it into a wish of the office: after the lease end is revoked, the
  // code works on the 24th again.
  expect(row.endTime).toBe('2026-12-23 23:59:59')
  service.ask(deviceApi.pwdeditVtwo, { ...row, device_sn: row.sn, start_time: row.startTime, end_time: row.endTime })
  does(() => revokeEnd(w, 'lease', lease.id))
  w.clock.set('2026-12-24')
  expect(inside()).toEqual([codes.old])
})

test.each([
  ['for a year', '2027-12-22 08:00:00'],
  ['without an end', ''],
])('a gate link %s and all keys taken from it end with the last tenant who took one', (_, endtime) => {
  const { ask, signIn } = service
  const lease = sign(sampleLogins.operator.phone, '2026-12-01', '2026-12-25')
  const link = { sn: gate, isAudit: true, isShare: true, starttime: w.now, endtime }
  const key = ask(deviceApi.keycreate, link)
  const [staff, boss] = [signIn('member'), signIn('operator')]
  // The member's phone number in the team now differs from that of their login. The key taken from
  // the link belongs to the login's number, which is the one that `guests` looks for.
  does(() => w.put('EnterpriseEmp', staff.w.member!.id, { mobile: '13600000000' })) // not the phone of their login
  const take = ({ answer }: typeof staff) => answer(accessApplyApi.lcdopenpre, { sn: gate, key })
  // `answer` is used where a test looks at the response itself, with its code and message,
  // including refusals. Here both takers must get in before anything ends.
  expect([take(staff).data.isOpen, take(boss).data.isOpen]).toEqual([1, 1])
  ends(lease, '2026-12-23')
  does(() => endMembership(w.root, w.team, boss.w.member!))
  const guests = () => inside().filter((who) => who.includes(sampleLogins.member.phone)).length
  expect(guests()).toBe(1)
  w.clock.set('2026-12-24')
  // When the lease of the tenant who took a key has ended, the colleague's key from the same link
  // stops as well, and the link can't be used by a third person.
  expect([guests(), take(signIn('admin')).msg]).toEqual([0, '钥匙已过期'])
  // Entering the former tenant by mistake on another lease, and correcting that, must not bring
  // the keys from the link back to life.
  mistakes(sampleLogins.operator.phone)
  expect(guests()).toBe(0)
})

/** Enters a lease of another room from today on with a wrong tenant, who is then corrected. */
function mistakes(tel: string, meanwhile = () => {}, fields = {}) {
  // The terms are built once and used for both signings, so the correction concerns the same room
  // as the mistaken draft. `meanwhile` runs between them, while the wrong tenant is still on the
  // lease.
  const terms = { housingFormList: [{ fkHousingId: spare().id }], ...fields }
  const { id } = sign(tel, w.today, '2027-12-22', terms, true)
  meanwhile()
  sign(tenants.next, w.today, '2027-12-22', { id, ...terms })
}

test.each([
  ['another lease', () => ({})],
  [
    'the lease of somebody who changes rooms',
    () => ({ replaceAgreementId: sign(tenants.next, '2026-12-23', '2027-12-22').id }),
  ],
])('a former tenant who is entered by mistake on %s does not open the gate again', (_, before) => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  for (const phone of [flatmates.old, tenants.old]) for (const sn of [gate, door]) giveKey(sn, phone)
  ends(lease, '2026-12-22')
  w.clock.set('2026-12-23 10:00')
  mistakes(tenants.old, undefined, before())
  expect(inside()).toEqual([])
})

test('a tenant who moves to another room still opens the gate after its lease is written on their partner', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  giveKey(gate, tenants.old)
  ends(lease, '2026-12-22')
  w.clock.set('2026-12-23 10:00')
  // The lock is moved to the room that `mistakes` will choose, so the key given in between opens
  // the tenant's new home. That key is the difference from the test before, where the same
  // correction leaves the gate closed.
  does(() => w.put('Device', device(lockSerial).id, { fkHousingId: spare().id }))
  mistakes(tenants.old, () => giveKey(lockSerial, tenants.old))
  expect(inside()).toEqual([`gate ${tenants.old}`])
})

test('a colleague who has moved out still opens the gate', () => {
  const { phone } = sampleLogins.member
  const lease = sign(phone, '2026-12-01', '2026-12-25')
  for (const sn of [gate, door]) giveKey(sn, phone)
  ends(lease, '2026-12-22')
  w.clock.set('2026-12-23')
  // The room key is lost with the home, but the gate key is kept for work, although both were
  // given in the same way and before the move out.
  expect(inside()).toEqual([`gate ${phone}`])
})

test.each([
  ['before they rent a room', 0],
  ['before they rent a room, with keys that have no end,', 0, ''],
  ['while they rent a room', 1],
  ['after they have moved out', 2],
])('a colleague who was hired %s no longer opens that home, but the gate', (_, at, until?: string) => {
  const [phone, changed] = [tenants.old, tenants.next]
  for (const sn of [gate, door]) giveKey(sn, phone, until)
  const hires = () => joinTeam(w.root, w.root.add('User', { phone, name: phone }), w.team)
  const steps: (() => unknown)[] = [
    () => sign(phone, '2026-12-22', '2026-12-25'),
    () => ends(w.by('RentAgreement', 'fkTenantId', phone)[0]!, '2026-12-22'),
  ]
  // The number says before which step the hiring happens: 0 puts it before the lease, 1 between
  // signing and ending, 2 after both. `toSpliced` returns a new array, and the result must be the
  // same in all orders.
  for (const step of steps.toSpliced(at, 0, () => does(hires))) step()
  w.clock.set('2026-12-23 10:00')
  expect(inside()).toEqual([`gate ${phone}`])
  const { id } = w.by('EnterpriseEmp', 'mobile', phone)[0]!
  service.ask(mobileApi.editEmpAccount, { id, name: phone, mobile: changed })
  // The remaining gate key moves to the corrected phone number. A new key to the room, given
  // afterwards, works normally, so the earlier loss doesn't bar this colleague from the room for
  // good.
  expect(inside()).toEqual([`gate ${changed}`])
  giveKey(door, changed) // to show the room
  expect(inside()).toEqual([changed, `gate ${changed}`])
})

test('a colleague who has renewed their partner’s lease under their own name no longer opens that home', () => {
  const { mobile, name } = service.signIn('member').w.member!
  giveKey(door, mobile)
  const { id: reletAgreementId } = sign(tenants.old, '2026-12-01', '2026-12-21')
  ends(sign(mobile, '2026-12-22', '2027-12-21', { fkTenantName: name, reletAgreementId }), '2026-12-22')
  w.clock.set('2026-12-23')
  expect(inside()).toEqual([])
  giveKey(door, mobile) // to show the room
  const { id } = nextLease(true)
  const rows = service.ask(leaseApi.getPageListBatchOperaData, { operaType: 1, dataType: 101, pageSize: 100 }).data101
  // A key for showing the room belongs to a colleague and not to the coming tenant, so the next
  // lease has to announce that it will still open the door.
  expect(rows.find((one: Doc) => one.id === id).openBefore).toContain('1把手机钥匙在租客入住后仍能开门')
})

test('a colleague’s key still opens a room that they will rent later', () => {
  const { mobile, name } = service.signIn('member').w.member!
  sign(tenants.old, '2026-12-01', '2026-12-25')
  giveKey(door, mobile)
  sign(mobile, '2026-12-27', '2027-12-26', { fkTenantName: name })
  // Signing the later lease must not put off a key that already works: the lease starts on the
  // 27th, but the colleague needs the key today.
  expect(inside()).toEqual([mobile])
})

test('a tenant who was replaced in the lease loses an older key to the gate when the lease ends', () => {
  giveKey(gate, tenants.old)
  w.clock.set('2026-12-23 10:00')
  const { id: fkTenantId } = does(() => w.add('RentTenant', { name: tenants.old, tel: tenants.old, status: 1 }))
  const { id } = sign(tenants.old, '2026-12-23', '2031-12-22', { fkTenantId }, true)
  // The draft is rewritten to another tenant under the same id. The first tenant's gate key stays
  // for now, but remains tied to this lease and goes with it after the 24th.
  const lease = sign(tenants.next, '2026-12-23', '2031-12-22', { id })
  expect(inside()).toEqual([`gate ${tenants.old}`])
  ends(lease, '2026-12-24')
  w.clock.set('2026-12-25')
  expect(inside()).toEqual([])
  // Moving the end back to 2031 must not prolong the replaced tenant's key. The date checked next
  // is one day after the default end of 2027-12-22, so the key has run out by itself.
  ends(lease, '2031-12-22')
  w.clock.set('2027-12-23')
  expect(inside()).toEqual([])
})

test.each([
  ['a newcomer’s keys end', undefined, undefined, 2, 0],
  ['a flatmate’s keys stay', '2026-12-25 23:59:59', undefined, 2, 2],
  ['a cleaner’s key to the gate ends', '2026-12-22 12:00', undefined, 1, 0],
  ['a key that has run out stays shut', undefined, '2026-12-22 12:00', 0, 0],
])('when somebody with keys is hired and dismissed, %s', (_, untilInLetRoom, until, hired, dismissed) => {
  const phone = flatmates.old
  if (untilInLetRoom) sign(tenants.old, '2026-12-01', '2026-12-25')
  giveKey(gate, phone, until)
  // In a let room the door key gets its own end from the table; otherwise it shares that of the
  // gate key. In the cleaner's row it has ended on the 22nd at 12:00, so on the 23rd just one of
  // the two keys is left to count.
  giveKey(door, phone, untilInLetRoom ?? until)
  w.clock.set('2026-12-23 10:00')
  const user = does(() => w.root.add('User', { phone, name: phone }))
  const member = does(() => joinTeam(w.root, user, w.team, { name: '王强' }))
  expect(inside()).toHaveLength(hired)
  does(() => endMembership(w.root, w.team, member))
  // Dismissal ends both keys of a newcomer, but none of a flatmate whose room key fits the lease.
  // The cleaner's gate key goes because no running room key supports it.
  expect(inside()).toHaveLength(dismissed)
})

test.each([
  ['corrected', (id: string) => service.ask(mobileApi.editEmpAccount, { id, name: '王强', mobile: tenants.next })],
  ['deleted', (id: string) => service.ask(mobileApi.unbindEmp, { id })],
])('when a colleague with a tenant’s phone number is %s, the tenant’s keys still end with the lease', (_, mends) => {
  const phone = tenants.old
  for (const sn of [gate, door]) giveKey(sn, phone) // before the lease
  const lease = sign(phone, '2026-12-01', '2028-12-25')
  // Both numbers get a login first, so that the new colleague can be entered with the wrong number
  // and then corrected to the other one.
  for (const one of [phone, tenants.next]) does(() => w.root.add('User', { phone: one, name: one }))
  service.ask(mobileApi.addEmpAccount, { name: '王强', mobile: phone })
  mends(w.by('EnterpriseEmp', 'mobile', phone)[0]!.id)
  w.clock.set('2028-01-05 10:00')
  // In January 2028 the default end of the keys has passed. They work because the lease runs until
  // the following December, and neither the hiring nor its correction may have cut that tie.
  expect(inside()).toEqual([phone, `gate ${phone}`])
  ends(lease, '2028-01-05')
  w.clock.set('2028-01-06')
  expect(inside()).toEqual([])
})

function hire(name: string, phone: string) {
  does(() => w.root.add('User', { phone, name }))
  service.ask(mobileApi.addEmpAccount, { name, mobile: phone })
  return w.by('EnterpriseEmp', 'mobile', phone)[0]!.id
}
function hireAndDismiss(name: string, phone: string, meanwhile = () => {}) {
  const id = hire(name, phone)
  // The callback runs while the person is employed, so a test can give keys or check the doors
  // between hiring and dismissal.
  meanwhile()
  service.ask(mobileApi.unbindEmp, { id })
}

/** What has happened since the 22nd, and who gets in on the 27th. */
const stories: [story: string, steps: () => unknown, who: string[]][] = [
  [
    'a tenant who has left gets in with a key to the gate for the days after',
    () => {
      ends(sign(tenants.old, '2026-12-01', '2027-12-25'), '2026-12-23')
      // This key starts on the 26th, after the last day of the lease, so it can't belong to the
      // stay and isn't ended with it.
      giveKey(gate, tenants.old, '2027-06-01 12:00', '2026-12-26 08:00')
    },
    [`gate ${tenants.old}`],
  ],
  [
    'a code that the office sets after the tenant has left opens the door',
    () => {
      ends(sign(tenants.old, '2026-12-01', '2027-12-25'), '2026-12-22')
      // The clock has to move past the last day first. A code given while the lease is still
      // running would be taken for one of the tenant's and end with it.
      w.clock.set('2026-12-23 10:00')
      giveCode(codes.office, '')
    },
    [codes.office],
  ],
  [
    'a flatmate who was to move in on the 30th does not open the gate after the tenant has left',
    () => {
      const lease = sign(tenants.old, '2026-12-01', '2027-12-25')
      giveKey(gate, flatmates.old)
      // The flatmate's room key would start on the 30th, but the tenant leaves on the 23rd. As
      // that key never comes into use, it can't keep the gate key alive.
      giveKey(door, flatmates.old, '', '2026-12-30 08:00')
      ends(lease, '2026-12-23')
    },
    [],
  ],
  [
    'somebody whose lease was deleted before the first day opens the gate with a new key only',
    () => {
      const lease = sign(tenants.old, '2026-12-24', '2027-12-23', {}, true)
      giveKey(gate, tenants.old)
      discards(lease)
      // The first gate key was given under the lease and goes with the deleted draft. The one
      // given after the deletion has no such tie and is the only one expected.
      giveKey(gate, tenants.old)
    },
    [`gate ${tenants.old}`],
  ],
  [
    'a tenant who has left does not open the gate, although they still have the key to a neighbour’s home',
    () => {
      const housingFormList = [{ fkHousingId: spare().id }]
      // The spare room is asked for twice before either lease is signed, so both answers name the
      // same room and the lock ends up in the neighbour's home.
      does(() => w.put('Device', device(lockSerial).id, { fkHousingId: spare().id }))
      sign(tenants.next, '2026-12-01', '2027-12-25', { housingFormList })
      const lease = sign(tenants.old, '2026-12-01', '2027-12-25')
      for (const sn of [gate, lockSerial]) giveKey(sn, tenants.old)
      ends(lease, '2026-12-23')
    },
    [],
  ],
  [
    'a flatmate who takes over the lease from the 28th gets in before, even if their phone number has changed',
    () => {
      const { id } = does(() => w.add('RentTenant', { name: '夏沫', tel: flatmates.old, status: 1 }))
      sign(tenants.old, '2026-12-01', '2026-12-27')
      giveKey(door, flatmates.old)
      sign(flatmates.old, '2026-12-28', '2027-12-27', { fkTenantId: id })
      // The number changes while the take-over is still to come on the 28th. The key must move to
      // the new number and work on the 27th, between the two events.
      service.ask(leaseApi.updateRenter, { id, tel: tenants.next })
    },
    [tenants.next],
  ],
  [
    'a key that was put off until the 30th does not open the door before',
    () => {
      giveKey(door, flatmates.old)
      // The key starts at once and is then saved again with a later start. Status 1 finds it among
      // the issued keys, where it is after the grant.
      saveKey({ sn: door, status: 1 }, { starttime: '2026-12-30 08:00' })
    },
    [],
  ],
  [
    'a key until the 25th ends then, although its holder was hired and it was saved again',
    () => {
      giveKey(gate, flatmates.old, '2026-12-25 09:00:00')
      hire(flatmates.old, flatmates.old)
      // Neither hiring the holder nor saving the key unchanged may replace its own end on the 25th
      // by a later one.
      saveKey({ sn: gate, status: 1 })
    },
    [],
  ],
  [
    'the key to a vacant room that somebody had before they were hired follows their new phone number',
    () => {
      giveKey(door, tenants.old)
      const id = hire(tenants.old, tenants.old)
      service.ask(mobileApi.editEmpAccount, { id, name: tenants.old, mobile: tenants.next })
    },
    [tenants.next],
  ],
  [
    'a colleague who was dismissed opens no door, whether the keys were given before they were hired or after',
    () => {
      giveKey(door, tenants.old)
      hireAndDismiss('王强', tenants.old, () => giveKey(gate, tenants.old))
    },
    [],
  ],
  [
    'a tenant who has worked here for a while loses the key to their home, even if the end is entered a day late',
    () => {
      giveKey(door, tenants.old)
      const lease = sign(tenants.old, '2026-12-01', '2027-12-25')
      hireAndDismiss(tenants.old, tenants.old)
      // The end lies on the day before the one on which it is entered. The period of employment in
      // between must not have turned the key to the home into a key for work.
      ends(lease, '2026-12-21')
    },
    [],
  ],
  [
    'a colleague whose company was moved to another team opens no door there',
    () => {
      const { id, mobile } = service.signIn('member').w.member!
      for (const sn of [gate, door]) giveKey(sn, mobile)
      does(() => w.put('EnterpriseEmp', id, { status: 0 })) // as their record is copied to that team
    },
    [],
  ],
]
test.each(stories)('%s', (_, steps, who) => {
  steps()
  w.clock.set('2026-12-27')
  expect(inside()).toEqual(who)
})

test('a former tenant who gets keys for the first day at work loses all keys with the membership', () => {
  const phone = tenants.old
  const lease = sign(phone, '2026-12-01', '2026-12-25')
  giveKey(gate, phone)
  ends(lease, '2026-12-22')
  w.clock.set('2026-12-23 10:00')
  // The lease has ended by now, so these keys can't belong to a stay. They count as given for
  // work, although the person is hired only afterwards, and end with the dismissal.
  for (const sn of [gate, door]) giveKey(sn, phone)
  hireAndDismiss('王强', phone)
  expect(inside()).toEqual([])
})

test('a former tenant who is hired cannot open their former home again, whoever had signed the lease', () => {
  const phone = tenants.old
  giveKey(door, phone)
  const lease = sign(phone, '2026-12-01', '2026-12-25', { fkTenantName: '夏沫' })
  giveKey(gate, phone)
  ends(lease, '2026-12-22')
  w.clock.set('2026-12-23 10:00')
  // The check runs during the employment: the gate key works for the job, but the key to the
  // former home stays shut, although the lease was written under another name.
  hireAndDismiss(phone, phone, () => expect(inside()).toEqual([`gate ${phone}`]))
  expect(inside()).toEqual([])
})

test('a flatmate who takes over the lease and works here for a while keeps their keys as long as the lease', () => {
  const phone = flatmates.old
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  for (const sn of [gate, door]) giveKey(sn, phone)
  ends(lease, '2026-12-22')
  w.clock.set('2026-12-23 10:00')
  sign(phone, '2026-12-23', '2028-12-22')
  hireAndDismiss(phone, phone)
  // The default end of the keys has passed two days before, so they work only because the new
  // lease carries them to its own end in 2028. The dismissal must not have taken them as keys for
  // work.
  w.clock.set('2027-12-24')
  expect(inside()).toEqual([phone, `gate ${phone}`])
})

test('a code that somebody ended early stays ended after a renewal, and can be given again', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25')
  giveCode(codes.old, '2026-12-23 18:00')
  renews(lease, tenants.old)
  w.clock.set('2026-12-24')
  // This code was to end two days before the lease did, so the renewal doesn't prolong it. Given
  // again with the exact end of the lease, it follows the renewal and works on the 28th.
  expect(inside()).toEqual([])
  giveCode(codes.old, '2026-12-25 23:59:59')
  w.clock.set('2026-12-28')
  expect(inside()).toEqual([codes.old])
})

test('a member’s keys and unused links end with the membership, but not the keys to their own home', () => {
  const { ask, signIn } = service
  const { phone } = sampleLogins.member
  const user = w.root.by('User', 'phone', phone)[0]!
  // The record is looked up at each call because the membership ends and begins again during the
  // test. The login in `user` stays the same throughout.
  const member = () => w.by('EnterpriseEmp', 'mobile', phone)[0]!
  giveKey(gate, phone)
  giveKey(door, phone)
  const link = () => ask(deviceApi.keycreate, { sn: door, isAudit: true, endtime: '2027-12-22 08:00:00' })
  const [taken, left] = [link(), link()]
  // The links were made through the service's own login, so they are assigned to the member here.
  // Otherwise ending the membership would have no links of theirs to close.
  does(() => w.all('SharedKey').forEach(({ id }) => w.put('SharedKey', id, { sentBy: member().id })))
  const operator = signIn('operator')
  const opens = (key?: string) => operator.answer(accessApplyApi.lcdopenpre, { sn: door, key })
  expect(opens(taken).code).toBe(200)
  does(() => endMembership(w.root, w.team, member()))
  expect(inside()).toEqual([sampleLogins.operator.phone])
  // A key that somebody has already taken from the member's link goes on working for that person.
  // Only the link nobody used expires, and joining the team again brings neither it nor the old
  // keys back.
  expect([opens(taken).code, opens(left).msg]).toEqual([200, '钥匙已过期'])
  does(() => joinTeam(w.root, user, w.team))
  expect(inside()).toEqual([sampleLogins.operator.phone])

  giveKey(gate, phone) // as a colleague
  sign(phone, '2026-12-01', '2026-12-25')
  giveKey(door, phone)
  does(() => endMembership(w.root, w.team, member()))
  // The lease protects both the room key and the gate key that was given for work before it. The
  // operator's key from the link is in the list too, so the expectation names only the member's.
  expect(inside()).toEqual(expect.arrayContaining([phone, `gate ${phone}`]))
})

test('a key that is valid later says from when, and does not open the door before', () => {
  const tenant = service.signIn('member')
  sign(tenants.old, '2026-12-01', '2026-12-25')
  sign(sampleLogins.member.phone, '2026-12-27', '2027-12-26')
  const { token } = tenant.ask(accessApplyApi.lcdopenpre, { sn: door })
  tenant.ask(accessApplyApi.applyAdd, { sn: door, name: '程予安' })
  const [row] = service.ask(deviceApi.applyList, { sn: door })
  expect(row.starttime).toBe('2026-12-27 00:00:00')
  // The office saves the key with a start on the 22nd, but the tenant's lease begins on the 27th
  // and the former tenant is still there. The following answers show that the later of the two
  // dates counts.
  service.ask(deviceApi.addcard, { ...row, starttime: '2026-12-22 08:00', isAudit: true })
  const asks = () => tenant.answer(accessApplyApi.isApplyRight, { token })
  expect(asks()).toMatchObject({ msg: '4', data: { from: '2026-12-27 00:00:00' } })
  expect(tenant.answer(accessApplyApi.lcdopen, { token }).msg).toBe('您的钥匙从2026-12-27 00:00起可以开门')
  w.clock.set('2026-12-27')
  expect(asks().msg).toBe('1')
})

test.each([
  ['has a name of their own and the phone number of a tenant', '林一', tenants.old],
  ['has neither a name nor a phone number', '用户0001', undefined],
])('the holder of a card who %s is not called like a tenant', (_, name, phone) => {
  does(() => [tenants.old, ''].map((tel) => w.add('RentTenant', { name: '夏沫', tel, status: 1 })))
  // A phone number shared with a tenant isn't enough to rename a card that has a name of its own,
  // and a card without a number must not match a tenant record at all.
  expect(holderName(w, name, phone)).toBe(name)
})

test.each([
  ['nobody else', [], tenants.next],
  ['a second record of theirs', [{ name: '夏沫' }], tenants.next],
  ['another tenant', [{ name: '乔木' }], tenants.old],
  ['only a deleted tenant', [{ name: '乔木', status: 0 }], tenants.next],
])('when a tenant’s phone number changes, their keys follow if %s has the former one', (_, others, phone) => {
  const [tenant, ...more] = [{ name: '夏沫' }, ...others].map((one) =>
    does(() => w.add('RentTenant', { tel: tenants.old, status: 1, ...one })),
  )
  giveKey(gate, tenants.old) // before the lease
  // If there is a second record of the same person, the lease is signed with that one while the
  // number is changed in the first. The keys then have to follow although the changed record isn't
  // the one on the lease.
  const signer = more.find(({ name }) => name === '夏沫') ?? tenant!
  const lease = sign(tenants.old, '2026-12-01', '2026-12-25', { fkTenantId: signer.id, fkTenantName: '夏沫' })
  for (const one of [tenants.old, flatmates.old]) giveKey(door, one)
  service.ask(leaseApi.updateRenter, { ...tenant, tel: tenants.next })
  expect(inside()).toEqual([flatmates.old, phone, `gate ${phone}`].sort())
  ends(lease, '2026-12-23')
  w.clock.set('2026-12-24')
  // The keys must still end with the lease, whichever number they have now and although the lease
  // was signed with the former one.
  expect(inside()).toEqual([])
})

test.each([
  ['another tenant’s', tenants.next],
  ['a colleague’s', sampleLogins.member.phone],
  ['their flatmate’s', flatmates.old],
])('when a tenant’s phone number is changed to %s by mistake, all keys stay', (_, mistaken) => {
  const [tenant] = Object.entries({ 夏沫: tenants.old, 乔木: tenants.next }).map(([name, tel]) =>
    does(() => w.add('RentTenant', { name, tel, status: 1 })),
  )
  for (const phone of [tenants.old, flatmates.old]) giveKey(door, phone)
  const change = (tel: string) => service.ask(leaseApi.updateRenter, { id: tenant!.id, tel })
  // The mistake is made, corrected and made again. The keys stay at the old number throughout, so
  // they can't mix with those of the person whose number was entered. The next free number then
  // moves the tenant's key alone.
  for (const tel of [mistaken, tenants.old, mistaken]) {
    change(tel)
    expect(inside()).toEqual([tenants.old, flatmates.old].sort())
  }
  change('13500000001')
  expect(inside()).toEqual(['13500000001', flatmates.old])
})

test('when the phone number of a tenant with a card is changed to their flatmate’s by mistake, the flatmate’s key stays', () => {
  const { id } = does(() => w.add('RentTenant', { name: '夏沫', tel: tenants.old, status: 1 }))
  does(() => w.add('DoorCard', { cardholder: '夏沫', phone: tenants.old, fkDeviceId: device(door).id }))
  giveKey(door, flatmates.old)
  // The card could carry its number over to the flatmate's and back again. On the way back, the
  // flatmate's own key must not be taken along; cards aren't listed by `inside()`, so only that
  // key shows.
  for (const tel of [flatmates.old, tenants.old]) service.ask(leaseApi.updateRenter, { id, tel })
  expect(inside()).toEqual([flatmates.old])
})

test.each([
  ['has a landline, too', {}, [`${tenants.old} 021-55556666`], tenants.old, 0],
  ['is too short at first', {}, ['1391112045', tenants.next], tenants.next, 0],
  ['is that of somebody else, whose name is entered as well', {}, ['1391112045', tenants.next], tenants.old, 1, '乔木'],
  ['is that of another contact of a company', { properties: 2 }, [tenants.next], tenants.old, 1],
])(
  'when a tenant’s new phone number %s, keys belong to the right one',
  (_, fields, numbers, phone, told, name = '夏沫') => {
    const { id } = does(() => w.add('RentTenant', { name: '夏沫', tel: tenants.old, status: 1, ...fields }))
    giveKey(door, tenants.old)
    // The numbers are entered one after the other. A number that is still a digit short moves
    // nothing, and the keys wait at the former one until a complete number comes.
    for (const tel of numbers) service.ask(leaseApi.updateRenter, { id, tel, name })
    expect(inside()).toEqual([phone])
    expect(warnings()).toHaveLength(told)
  },
)

test('when a tenant’s phone number changes again, keys at a former number and newer ones follow', () => {
  const [name, phone] = [tenants.next, '13500000001']
  // `keysTel` holds the former number at which keys were left behind. The gate key is still there
  // and the door key is at the newer number; after a landline, which can't hold keys, both have to
  // arrive at the last mobile number.
  const fields = { name, tel: tenants.next, keysTel: tenants.old, status: 1 }
  const { id } = does(() => w.add('RentTenant', fields))
  giveKey(gate, tenants.old)
  giveKey(door, tenants.next)
  for (const tel of ['021-55556666', phone]) service.ask(leaseApi.updateRenter, { id, tel })
  expect(inside()).toEqual([phone, `gate ${phone}`])
})

test('a tenant’s keys follow to a new phone number with which they have got others already', () => {
  const { id } = does(() => w.add('RentTenant', { name: '夏沫', tel: tenants.old, status: 1 }))
  does(() => {
    const add = (kind: string, sn: string, fields: object) =>
      w.add(kind, { ...fields, status: 1, fkDeviceId: device(sn).id })
    add('DoorKey', door, { name: '夏沫', phone: tenants.old })
    add('DoorCard', door, { cardsn: 'A1', phone: tenants.old }) // without a name
    add('DoorKey', door, { name: '夏沫', phone: tenants.next })
    add('DoorKey', gate, { name: '用户0001', phone: tenants.next })
  })
  service.ask(leaseApi.updateRenter, { id, tel: tenants.next })
  // The door shows the number twice: the key that has followed isn't merged with the one that was
  // already there. The gate key with a placeholder name keeps its place as well.
  expect(inside()).toEqual([tenants.next, tenants.next, `gate ${tenants.next}`])
})

test.each([
  ['stay there are reported', [gate, door], [tenants.next], ['“1210门禁”的1把手机钥匙']],
  ['follow are not reported', [door], [], []],
])('when a tenant has given up a second phone number, keys that %s', (_, keys, stays, left) => {
  const { id } = does(() => w.add('RentTenant', { name: '夏沫', tel: tenants.old, status: 1 }))
  for (const sn of keys) giveKey(sn, tenants.old)
  service.signIn('member').ask(leaseApi.updateRenter, { id, tel: tenants.next })
  expect(warnings()).toHaveLength(1)
  // the administrator replaces the key to the room
  const [replaced] = w.by('DoorKey', 'fkDeviceId', device(door).id)
  service.ask(deviceApi.wmjDeleteUser, { id: replaced!.id })
  giveKey(door, tenants.next)
  for (const tel of ['13500000001', '13500000002']) {
    service.ask(leaseApi.updateRenter, { id, tel })
    // As long as the gate key is still at the first number, it is the one that follows, and the
    // replacement at the second number stays. With the door alone, nothing is left at the first
    // number and the replacement follows.
    expect(inside()).toEqual([...stays, keys[0] === gate ? `gate ${tel}` : tel])
    const change = `的联系电话已由${tenants.next}改为13500000001`
    // The message still names the first of the two new numbers after the second change, so one
    // message about the forgotten number remains and isn't repeated.
    expect(warnings()).toEqual(
      left.map((known) => expect.stringContaining(`${change}，${known}仍属于原号码，请到设备中处理。`)),
    )
  }
})

test('a message about doors is deleted once its cause was taken back, but no other one', () => {
  const member = service.signIn('member')
  const { id: fkTenantId } = does(() => w.add('RentTenant', { name: '夏沫', tel: tenants.old, status: 1 }))
  giveCode(codes.office, '')
  const { id } = sign(tenants.old, '2026-12-01', '2027-12-25', { fkTenantId }, true)
  giveKey(door, tenants.old)
  const told = (what: string) => warnings().filter((message) => message.includes(what)).length
  const locks = () => member.ask(leaseApi.saveBatchSubmit, { operaType: 1, dataType: 101, ids: [id] })
  // This local `ends` hides the helper of the same name: it goes through the service as the
  // member, so that messages to the administrator are written.
  const ends = (fields: object) => member.ask(leaseApi.updateRentAgreementStatus, { reqId: id, ...fields })
  const calls = (tel: string) => member.ask(leaseApi.updateRenter, { id: fkTenantId, tel })
  locks()
  // An end can be taken back by setting the lease in force again or by moving it to a later day.
  // Both delete the message about the end and leave the two others; the phone message goes only
  // when the old number returns.
  for (const goesOn of [{ status: 2 }, { abortDate: '2026-12-30' }]) {
    ends({ abortDate: w.today })
    calls('13500000001')
    expect(['已锁定', '已终止', '原号码'].map(told)).toEqual([1, 1, 1])
    ends(goesOn)
    expect(['已锁定', '已终止', '原号码'].map(told)).toEqual([1, 0, 1])
    calls(tenants.old)
    expect(['已锁定', '已终止', '原号码'].map(told)).toEqual([1, 0, 0])
  }
  does(() => unlockContract(w, 'lease', id))
  expect(warnings()).toEqual([])
})

test('a tenant’s card ends with the lease, even if a flatmate gets it who is called like a colleague', () => {
  const lease = sign(tenants.old, '2026-12-01', '2026-12-30')
  const cards = () => service.ask(deviceApi.cardList, { sn: door })
  service.ask(deviceApi.addcard, { sn: door, cardsn: 'A1', cardholder: '夏沫', endtime: '2026-12-30 23:59:59' })
  // The card is saved again under a colleague's name, which could make it look like a card for
  // work. It still has to vanish after the 23rd, and again be absent after its typed end on the
  // 30th.
  service.ask(deviceApi.addcard, { ...cards()[0], cardholder: service.signIn('member').w.member!.name })
  ends(lease, '2026-12-23')
  for (const day of ['2026-12-24', '2026-12-31']) {
    w.clock.set(day)
    expect(cards()).toEqual([])
  }
})

test('a lease reports only the cards and codes that cannot end with it', () => {
  const { id } = sign(tenants.old, '2026-12-01', '2026-12-25')
  const doorsLeft = () => service.ask(leaseApi.detailRentAgreement, { reqId: id }).doorsLeft
  giveKey(door, tenants.old)
  giveCode(codes.old, '2026-12-25 23:59:59')
  // Both the phone key and the code can be ended along with the lease, so there is nothing to
  // report.
  expect(doorsLeft()).toBe('')
  does(() => w.add('DoorCard', { cardsn: 'A1', endtime: '2027-05-05 12:00:00', fkDeviceId: device(door).id }))
  expect(doorsLeft()).toMatch(/门禁”的1张门卡在租客离开后仍能/) // a card without a known holder
  does(() => w.put('Device', device(lockSerial).id, { status: 0, nonc: 0 }))
  // With the lock offline, its code can't be withdrawn and is reported. The second sentence is
  // about the lock being held open, which lets people in without a code.
  expect(doorsLeft()).toMatch(/门锁”的1个密码在租客离开后[^。]*。“[^”]*门锁”处于常开状态/)
  const renewal = renews(w.need('RentAgreement', id), tenants.old)
  const [code] = service.ask(deviceApi.pwdListVtwo, { device_sn: lockSerial })
  expect(code.endTime).toBe('2026-12-25 23:59:59') // as it was sent to the lock
  discards(renewal)
  ends(w.need('RentAgreement', id), '2026-12-21')
  // an offline lock can't be told to forget it, but the service knows the phone keys of an offline door
  does(() => w.put('Device', device(door).id, { status: 0 }))
  // Only the code survives the end of the lease, because it is stored in the lock itself. The
  // phone key is refused by the service although its door is offline.
  expect(inside()).toEqual([codes.old])
})

test('without a platform, a code stays listed until the end that was typed, and is named when it outlasts the tenant', () => {
  does(() => w.root.by('SampleKey', 'value', w.team).forEach(({ id }) => w.root.remove('SampleKey', id)))
  const lease = sign(tenants.old, '2026-12-01', '2026-12-30')
  const doorsLeft = () => service.ask(leaseApi.detailRentAgreement, { reqId: lease.id }).doorsLeft
  giveCode(codes.old, '2026-12-30 23:59:59')
  // Today the code would still run for a week if the tenant left, so it is named. On the 30th it
  // ends on the same day as the tenant could leave at the earliest, and the report is empty.
  expect(doorsLeft()).toBe('“103门锁”的1个密码在租客离开后仍能开门，不需要的请到设备中处理。')
  w.clock.set('2026-12-30 10:00')
  expect(doorsLeft()).toBe('')
  w.clock.set('2026-12-23 10:00')
  ends(lease, '2026-12-23')
  w.clock.set('2026-12-24 10:00')
  expect(inside()).toEqual([codes.old])
  giveCode(codes.office, '2026-12-25 18:00') // ends before the next tenant comes, and isn't named
  const next = nextLease(true)
  const rows = service.ask(leaseApi.getPageListBatchOperaData, { operaType: 1, dataType: 101, pageSize: 100 }).data101
  // Two codes work at this time, but the count is one: only the former tenant's code, typed until
  // the 30th, reaches past the next tenant's first day on the 27th.
  expect(rows.find(({ id }: Doc) => id === next.id).openBefore).toContain('门锁”的1个密码在租客入住后仍能开门')
  w.clock.set('2026-12-31')
  expect(inside()).toEqual([])
})

test('a device that leaves its room, or whose room is deleted, loses its keys and can be used elsewhere', () => {
  const { ask, answer, id } = service
  const [mbkHousingId, other] = [room.id, id('room.let')]
  giveKey(door, flatmates.old)
  giveCode(codes.old, '')
  ask(workOvertimeApi.deviceJCBindOtherHouse, { mbkHousingId, deviceId: device(lockSerial).id })
  // Moving the lock to another room drops its code at once and leaves the door's key alone.
  // Deleting the room then ends that key too.
  expect(inside()).toEqual([flatmates.old])
  ask(newfunctionApi.delectHouse, { reqId: mbkHousingId })
  expect(inside()).toEqual([])
  const deviceIds = w.by('Device', 'fkHousingId', other).map((one) => one.id)
  // The request names the devices the other room already has together with the door. Success shows
  // that the door was released when its former room was deleted.
  const bound = { deviceType: 3, mbkHousingId: other, deviceIds: [...deviceIds, device(door).id] }
  expect(answer(workOvertimeApi.deviceBindHousing, bound).code).toBe(200)
})
