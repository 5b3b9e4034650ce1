// @vitest-environment node
import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { Change } from '../kernel/changes'
import { Clock } from '../kernel/clock'
import { Files } from '../kernel/files'
import { Store, type Doc } from '../kernel/store'
import { Records } from '../kernel/world'
import { change as texts } from './001-texts'
import { change as functions } from './002-functions'
import { change as transfers } from './003-transfers'
import { change as deposits } from './004-deposits'
import { change as delivered } from './005-delivered'
import { change as lateCharges } from './006-late-charges'
import { change as doors } from './007-doors'
import { change as logins } from './008-logins'
import { change as settlements } from './009-settlements'
import { change as sold } from './010-sold'
import { change as operator } from './011-operator'
import { change as keys } from './012-keys'
import { change as pickedTimes } from './014-picked-times'
import { change as people } from './015-people'
import { change as operators } from './016-operators'
import { change as renewedKeys } from './017-renewed-keys'
import { change as sellersAccounts } from './018-sellers-accounts'
import { change as claims } from './019-claims'
import { change as formerPhones } from './022-former-phones'
import { change as serials } from './023-serials'
import { change as colleaguesShares } from './024-colleagues-shares'
import { change as sharesAccounts } from './025-shares-accounts'
import { change as buyers } from './026-buyers'
import { change as colleaguesPhones } from './027-colleagues-phones'
import { change as roomStates } from './028-room-states'
import { change as withdrawnClaims } from './030-withdrawn-claims'
import { change as repairs } from './031-repairs'

/** Records by kind and id. */
type Stored = Record<string, Record<string, object>>

/** Runs a single migration on records of the version before: `root` has those of no team, `team` those of one. */
function changed(change: Change, root: Stored, team: Stored = {}) {
  // A new store for each call, so that no record passes from one test or case to the next.
  const store = new Store(':memory:')
  const records = new Records(store, new Clock(), new Files(''))
  store.transaction(() => {
    // The default revision comes before the fields, so that a fixture can replace it, even with
    // undefined; the id comes last, so the key of the fixture wins. Keys of objects are text, so
    // the id is '1' where the fixture says 1, and references between records have to be written as
    // text, too.
    for (const [name, kinds] of Object.entries({ '': root, team }))
      for (const [kind, docs] of Object.entries(kinds))
        for (const [id, fields] of Object.entries(docs))
          store.write(name, kind, { revision: `${id}.1`, ...fields, id } as Doc)
  })
  // The fixtures went straight to the store and not through `records`. Caches are cleared before
  // the change and again after it, so that neither the change nor the expectations rest on what
  // was read earlier.
  store.clearCaches()
  // The change gets `records` as its root and a list with one team, whose name is 'team'. A
  // fixture for the Enterprise record of this team therefore needs the id 'team'.
  store.transaction(() => change(records, [records.of('team')]))
  store.clearCaches()
  // Records of no team are found first. A test that stores the same kind in both places must use
  // different ids, or it would read the wrong one.
  return (kind: string, id: number) => records.get(kind, id) ?? records.of('team').get(kind, id)
}

test('each migration has its own number', () => {
  // parseInt reads the leading digits, so '015-people.ts' gives 15. A name without them, such as
  // that of this test, gives NaN, which becomes an empty list and vanishes in flatMap.
  const numbers = readdirSync(import.meta.dirname).flatMap((name) => parseInt(name) || [])
  // The Set drops repeated numbers, so two migrations with the same number make the lists differ
  // in length. Gaps in the numbering pass.
  expect(numbers).toEqual([...new Set(numbers)])
})

test('a migration adds revisions and turns numbers in text fields into text', () => {
  // Numbers appear at the top level and inside a list, since both have to become text. The null
  // fields are missing from the expected records; toEqual takes undefined for missing, so it
  // doesn't matter which of the two they become.
  const tower = { name: 7, bankMemo: null, noPrefix: 9, endtime: null, lines: [{ remark: 8 }] }
  const now = changed(texts, { Tower: { 1: { ...tower, revision: undefined }, 2: tower } })
  const made = { name: '7', noPrefix: '9', lines: [{ remark: '8' }] }
  // Record 1 was stored without a revision and gets 1.0. Record 2 keeps its 2.1 although its
  // fields change, so this migration must not count up the revision.
  expect([now('Tower', 1), now('Tower', 2)]).toEqual([
    { ...made, id: '1', revision: '1.0' },
    { ...made, id: '2', revision: '2.1' },
  ])
})

test('a migration stores functions by key, and replaces those that left the menu', () => {
  const now = changed(
    functions,
    {
      EnterpriseFunction: { 1: { name: '发工资' }, 2: { name: '收房租' } },
      Enterprise: { 10: { functionIds: ['1', '2'] }, 11: {} },
      User: { 20: { functionIds: ['2', '1'] } },
    },
    {
      Role: { 30: { functionIds: ['1', '9'] } },
      EnterpriseEmp: { 40: { fkUserId: '20' }, 41: { fkUserId: '20', homeFunctionIds: ['9'] } },
    },
  )
  // The ids become names in the same order. An enterprise without a list stays without one, rather
  // than getting an empty list.
  expect([now('Enterprise', 10)?.functionIds, now('Enterprise', 11)?.functionIds]).toEqual([
    ['发工资', '收房租'],
    undefined,
  ])
  // No function with the id 9 is stored, yet the role must end up with a replacement for it. The
  // revision went from 30.1 to 30.2, so here the change does count as a new revision.
  expect(now('Role', 30)).toMatchObject({ functionIds: ['发工资', '投资分红'], revision: '30.2' })
  // Member 40 has no choice of their own and takes over that of user 20, in the user's order 2, 1.
  // Member 41 has one, which is translated and not overwritten by the user's.
  expect([40, 41].map((id) => now('EnterpriseEmp', id)?.homeFunctionIds)).toEqual([['收房租', '发工资'], ['投资分红']])
  // The user's list and the function records must be gone once their content has moved.
  expect([now('User', 20)?.functionIds, now('EnterpriseFunction', 1)]).toEqual([undefined, undefined])
})

test('a migration completes submitted transfers, and leaves drafts', () => {
  const now = changed(transfers, {}, { RentTransfer: { 1: { status: 1 }, 2: { status: 2 }, 3: { status: 3 } } })
  // Status 2 becomes 3. The draft with 1 stays, and 3 is complete already.
  expect([1, 2, 3].map((id) => now('RentTransfer', id)?.status)).toEqual([1, 3, 3])
})

test('a migration copies the deposit of its bill into a draft, but not into a signed contract', () => {
  // Both leases get the same bill and the same old deposit, so that nothing but their status can
  // make the difference.
  const bill = { type: 1, totalAmountReal: 5000 }
  const now = changed(
    deposits,
    {},
    {
      RentAgreement: { 1: { status: 1, deposit: '9800' }, 2: { status: 2, deposit: '9800' } },
      RentAgreementBill: { 11: { ...bill, contractId: '1' }, 12: { ...bill, contractId: '2' } },
    },
  )
  // The bill has the amount as a number, but the lease must get it as the text '5000', like the
  // deposit that it replaces.
  expect([1, 2].map((id) => now('RentAgreement', id)?.deposit)).toEqual(['5000', '9800'])
})

test('a migration gives a key to built-in subjects, but not to those of teams', () => {
  // Both subjects have the same name, so the change can tell them apart only by where they are
  // stored. Their ids differ because the lookup would otherwise find the built-in one twice.
  const now = changed(delivered, { RentFeeItem: { 1: { name: '水费' } } }, { RentFeeItem: { 2: { name: '水费' } } })
  expect([now('RentFeeItem', 1)?.key, now('RentFeeItem', 2)?.key]).toEqual(['水费', undefined])
})

test('a migration adds the last day of a late charge, calculated from its amount', () => {
  // At 50 a day, 150 is the charge of three days. The first day counts, so from 30 March they are
  // 30 and 31 March and 1 April, across the end of the month.
  const charge = { lateBillId: '9', contractId: '1', billDate: '2026-03-30', totalAmountReal: 150 }
  const now = changed(
    lateCharges,
    {},
    {
      RentAgreement: { 1: { delayAmount: '50' }, 2: { delayAmount: 0 } },
      RentAgreementBill: {
        11: charge,
        12: { ...charge, contractId: '2' },
        13: { ...charge, lateTo: '2026-03-31' },
        14: {},
      },
    },
  )
  const days = [11, 12, 13, 14].map((id) => now('RentAgreementBill', id)?.lateTo)
  // Bill 12 belongs to a lease with a daily charge of 0, by which nothing can be divided, so its
  // last day is the day of the bill. Bill 13 has a last day already and keeps it. Bill 14 isn't a
  // late charge and gets none.
  expect(days).toEqual(['2026-04-01', '2026-03-30', '2026-03-31', undefined])
})

test('a migration deletes keys to deleted rooms, and those of former members', () => {
  // Member 41 leaves on 1 February, between these two days. Their key of January has to go, while
  // the one of 2 February was given after they had left and stays.
  const [old, later] = [{ createTime: '2026-01-01 09:00:00' }, { createTime: '2026-02-02 09:00:00' }]
  const now = changed(
    doors,
    {},
    {
      RentHousing: { 1: { status: 0 }, 2: { status: 1 } },
      Device: { 11: { fkHousingId: '1', status: 0 }, 12: { fkHousingId: '2', status: 1 } },
      DoorKey: {
        21: { fkDeviceId: '11', status: 1 },
        22: { fkDeviceId: '12', status: 1, phone: '136', ...old },
        23: { fkDeviceId: '12', status: 1, phone: '136', ...later },
        24: { fkDeviceId: '12', status: 1, phone: '137', ...old },
      },
      LockCode: { 31: { fkDeviceId: '11' }, 32: { fkDeviceId: '12' } },
      EnterpriseEmp: {
        41: { mobile: '136', status: 0, leaveDate: '2026-02-01' },
        42: { mobile: '137', status: 0 },
        43: { mobile: '137', status: 1 },
      },
    },
  )
  // The device in the deleted room is kept, but its room is emptied, so that it can be used
  // elsewhere.
  expect([11, 12].map((id) => now('Device', id)?.fkHousingId)).toEqual(['', '2'])
  // Key 21 goes with its room and 22 with the member who left. Key 24 stays: former member 42 had
  // its number, but so does 43, who is still there.
  expect([21, 22, 23, 24].filter((id) => now('DoorKey', id))).toEqual([23, 24])
  expect([31, 32].filter((id) => now('LockCode', id))).toEqual([31, 32]) // an offline lock can't be told to forget them
})

test('a migration keeps a session in the team in which its user worked', () => {
  const now = changed(logins, { User: { 1: { fkEnterpriseId: '7' } }, Session: { 2: { userId: '1' } } })
  // The session itself knows nothing but its user, so the team can only come from the user's
  // record.
  expect(now('Session', 2)?.fkEnterpriseId).toBe('7')
})

test('a migration adds the day on which a settlement closed bills', () => {
  const createTime = '2026-11-30 10:00:00'
  const bills = { 1: { covers: { 5: 20 }, createTime }, 2: { createTime } }
  const now = changed(settlements, {}, { RentAgreementBill: bills })
  // The day is the date part of the time at which the settling bill was created. Bill 2 covers no
  // others, so it must get no such day.
  expect([1, 2].map((id) => now('RentAgreementBill', id)?.coveredOn)).toEqual(['2026-11-30', undefined])
})

test('a migration leaves paid bills of a sold room to the seller, and gives open ones to the buyer', () => {
  const person = { type: 5, id: '7', name: '顾明远' }
  const now = changed(
    sold,
    {},
    {
      RentContractBill: { 1: { person, totalAmountReal: 900 }, 2: { person, totalAmountReal: 900 }, 3: {} },
      Payment: {
        11: { billId: '1', planAmount: 900 },
        12: { billId: '2', planAmount: 500 },
        13: { billId: '2', planAmount: 400, stage: 'returned' },
        14: { billId: '3', planAmount: 5 },
      },
    },
  )
  // Bill 1 has payments of 900 out of 900 and keeps the seller. On bill 2 the returned 400 must
  // not count, which leaves 500 of 900, so the bill is open and loses its person.
  expect([1, 2].map((id) => now('RentContractBill', id)?.person)).toEqual([person, undefined])
  // The payments take over the person of their bill, so it stays known that the 500 went to the
  // seller even after bill 2 has dropped them. Payment 14 gets nobody, as its bill names nobody.
  expect([11, 12, 14].map((id) => now('Payment', id)?.person)).toEqual([person, person, undefined])
})

test('a migration deletes the sample’s operator data, unless somebody has changed it', () => {
  // The pictures belong to the sample record as well; together with the contact fields they make
  // it complete, so that record 1 matches in every field that is compared.
  const pictures = {
    logo: 'upload/other/appLogo108.png',
    softNess: 'upload/other/certificate-1.png,upload/other/certificate-2.png',
    trademark: 'upload/other/certificate-3.png',
    icp: 'upload/other/certificate-4.png',
    businessLicense: 'upload/other/certificate-5.png',
    qrVideo: 'upload/other/qrVideo.png',
    qrGzh: 'upload/other/qrGzh.png',
  }
  const address = '上海市浦东新区云栖路88号3幢1201室'
  const sample = { phone: '4008207120', mail: 'service@example.com', address, ...pictures }
  // Record 2 differs from the sample in its phone number alone, and that must be enough to keep
  // all of it. Of the videos, the one with a file of the team's own stays.
  const now = changed(operator, {
    SystemInfo: { 1: sample, 2: { ...sample, phone: '02155500000' } },
    HelpVideo: { 3: { url: 'upload/other/help.webm' }, 4: { url: 'upload/own.mp4' } },
  })
  expect([1, 2].map((id) => Boolean(now('SystemInfo', id)))).toEqual([false, true])
  expect([3, 4].map((id) => Boolean(now('HelpVideo', id)))).toEqual([false, true])
})

test('a migration adds the holder of keys and codes, unless it is uncertain', () => {
  const begins = (createTime: string) => ({ fkDeviceId: '11', createTime: `${createTime} 09:00:00` })
  // Both leases are of room 1, where device 11 is. They leave a gap in July and August 2020, into
  // which key 62 and code 72 fall.
  const lease = { housingFormList: [{ fkHousingId: '1' }], status: 2 }
  const now = changed(
    keys,
    {},
    {
      RentHousing: { 1: { type: 2 } },
      Device: { 11: { fkHousingId: '1' }, 12: {} },
      EnterpriseEmp: { 21: { mobile: '138', status: 1 } },
      RentAgreement: {
        31: { ...lease, fkTenantId: '51', fkTenantTel: '136', begDate: '2020-01-01', abortDate: '2020-06-30' },
        32: { ...lease, fkTenantId: '52', fkTenantTel: '137', begDate: '2020-09-01', endDate: '2020-12-31' },
      },
      DoorKey: {
        61: { ...begins('2020-02-01'), phone: '136', endtime: '2099-01-01 08:00:00' },
        62: { ...begins('2020-08-01'), phone: '137', endtime: '2099-01-01 08:00' },
        63: { ...begins('2020-02-01'), phone: '138' },
        64: { ...begins('2020-02-01'), phone: '137', fkDeviceId: '12' },
        65: { ...begins('2020-02-01'), phone: '139', fkDeviceId: '12', starttime: {}, endtime: null },
      },
      LockCode: { 71: begins('2020-02-01'), 72: begins('2020-08-01'), 73: begins('2020-10-01') },
    },
  )
  // The phone number decides for door keys. Key 62 was given in August, before lease 32 began, and
  // still belongs to its tenant; 64 is found although its device has no room. Number 138 is that
  // of a member. Nobody has 139, so key 65 gets an empty holder, and its odd times must not stop
  // the migration.
  expect([61, 62, 63, 64, 65].map((id) => now('DoorKey', id)?.givenTo)).toEqual(['51', '52', '21', '52', ''])
  // Both end times name the same minute. The one with seconds is expected to last as long as the
  // lease, the one without them is not.
  expect([61, 62].map((id) => now('DoorKey', id)?.asLong)).toEqual([true, false])
  // Codes have no phone number, so the room and the day have to do. Code 73 was made in October,
  // during lease 32. Code 72 lies between the leases, and 71 was made during the lease that was
  // aborted; both stay without a holder.
  expect([71, 72, 73].map((id) => now('LockCode', id)?.givenTo)).toEqual([undefined, undefined, '52'])
})

test('a migration keeps chosen end times in the future, and adds the tenants who took a shared key', () => {
  const key = { fkDeviceId: '11', createTime: '2020-02-01 09:00:00', starttime: '2020-02-01 09:00:00', phone: '' }
  // The codes start out with `asLong: true`, so an expected false shows that the migration changed
  // it. Times in 2098 and 2099 are far enough ahead to count as future, those of 2020 as past.
  const code = { fkDeviceId: '12', startTime: '2020-02-01 09:00', endTime: '2099-01-01 08:00', asLong: true }
  const now = changed(
    pickedTimes,
    { User: { 1: { phone: '136' }, 2: { phone: '137' } } },
    {
      Device: { 11: {}, 12: { fkHousingId: '1' } },
      RentAgreement: {
        31: {
          fkTenantId: '51',
          fkTenantTel: '136',
          begDate: '2020-01-01',
          abortDate: '2098-12-30',
          housingFormList: [],
        },
        32: { fkTenantId: '52', abortDate: '2098-12-30', housingFormList: [{ fkHousingId: '1' }] },
        33: { fkTenantId: '53', endDate: '2098-12-30', housingFormList: [{ fkHousingId: '1' }] },
        34: { fkTenantId: '53', endDate: '2020-12-30', housingFormList: [{ fkHousingId: '1' }] },
        35: { fkTenantId: '54', endDate: '2020-12-30', housingFormList: [{ fkHousingId: '1' }] }, // stays longer
      },
      LockCode: {
        71: { ...code, givenTo: '52' },
        72: { ...code, givenTo: '52', startTime: '2098-12-31 08:00' },
        73: { ...code, endTime: '2099-01-01 08:00:00' },
        74: { ...code, endTime: '2020-03-01 08:00' },
        75: { ...code, givenTo: '53', startTime: '2098-12-31 08:00' },
        76: { ...code, givenTo: '54', startTime: '2098-12-31 08:00' },
      },
      SharedKey: { 81: { ...key, takers: ['1', '2'] }, 82: key },
      DoorKey: { 91: { ...key, phone: '137' }, 92: { ...key, phone: '137', starttime: '2020-02-01 08:00:00' } },
    },
  )
  // Codes 71 and 72 end in the future at a time without seconds, so the end was chosen and must
  // hold. Code 73 has the seconds, and the end of 74 has passed; both are left alone.
  expect([71, 72, 73, 74].map((id) => now('LockCode', id)?.asLong)).toEqual([false, false, true, true])
  // Code 72 starts a day after the lease of tenant 52 was ended, so it can't be theirs. The same
  // goes for 75, judged by the later of two leases. The lease of tenant 54 is past its end date
  // but was never aborted, so 76 stays with them.
  expect([71, 72, 75, 76].map((id) => now('LockCode', id)?.givenTo)).toEqual(['52', '', '', '54'])
  // User 1 has the phone number of tenant 51, while that of user 2 is on no lease, so 81 names one
  // tenant. Door key 91 has the device and start time of 81 and gets the same list. Key 92 starts
  // an hour earlier, so it didn't come from there.
  expect([now('SharedKey', 81), now('DoorKey', 91), now('DoorKey', 92)].map((one) => one?.sharedWith)).toEqual([
    ['51'],
    ['51'],
    undefined,
  ])
})

test('a migration restores deleted tenants with a lease or reservation, and completes hand-overs', () => {
  const now = changed(
    people,
    {},
    {
      RentTenant: { 1: { status: 0 }, 2: { status: 0 }, 3: { status: 0 } },
      RentAgreement: { 11: { fkTenantId: '1', fkDefEmpId: '32', handedBy: ['33'] } },
      PredetermineHome: { 21: { fkTenantId: '2', status: 2 }, 22: { fkTenantId: '3', status: 1 } },
      EnterpriseEmp: {
        31: { heirId: '32', handedRoles: { own: ['7'] } },
        33: { heirId: '', handedRoles: { own: ['7'] } }, // who has already returned
      },
    },
  )
  // Member 31 still has `heirId`. That of 33 is empty, so their deputy comes from lease 11, where
  // `handedBy` begins with 33 and `fkDefEmpId` is 32. The other handed roles must survive the
  // addition.
  for (const id of [31, 33]) expect(now('EnterpriseEmp', id)?.handedRoles).toEqual({ to: '32', own: ['7'] })
  // Tenant 1 is needed by a lease and 2 by a reservation with the open status 2. The reservation
  // of tenant 3 has status 1, so it doesn't bring them back.
  expect([1, 2, 3].map((id) => now('RentTenant', id)?.status)).toEqual([1, 1, 0])
})

test('a migration deletes a made-up super administrator, or replaces it if no other can sign in', () => {
  const madeUp = { mobile: '13800138019', name: '许文博' }
  const entered = { mobile: '13800138019', name: '许工' }
  // Runs the change on the given operators and returns the name that each id has afterwards, or
  // undefined where the record was removed. User 9 is the one account with a password, so an
  // operator can sign in only with that user's number.
  const left = (DeviceAdmin: Record<number, object>) => {
    const now = changed(operators, { DeviceAdmin, User: { 9: { phone: '13600136000', password: 'x' } } })
    return Object.keys(DeviceAdmin).map((id) => now('DeviceAdmin', Number(id))?.name)
  }
  // Another operator has an account, so the made-up one can go.
  expect(left({ 1: { mobile: '13600136000', name: '甲' }, 2: madeUp })).toEqual(['甲', undefined])
  // Without any other operator, the record stays under its id and gets a different number and
  // name.
  expect(left({ 1: madeUp })).toEqual(['欧阳若兰'])
  expect(left({ 1: { mobile: '13600136001', name: '乙' }, 2: madeUp })).toEqual(['乙', '欧阳若兰']) // nobody has that number
  // The number alone doesn't condemn a record: with another name, it is passed over.
  expect(left({ 1: entered })).toEqual(['许工'])
})

test('a migration gives later keys of a tenant who renewed under another name to the new record', () => {
  // In room 1, leases 31 to 33 each name the one before in `reletAgreementId`, so they form one
  // stay under three tenants. Lease 34 continues it but is a draft, which the change leaves out.
  // In room 2, lease 36 names no predecessor and shares no name with 35, so it begins a stay of
  // its own.
  const lease = (fkTenantId: string, begDate: string, fields: object = {}, room = '1') => {
    return { fkTenantId, begDate, status: 2, housingFormList: [{ fkHousingId: room }], ...fields }
  }
  const given = (givenTo: string, day: string, fields: object = {}) => {
    return { fkDeviceId: '11', givenTo, createTime: `${day} 09:00:00`, ...fields }
  }
  const now = changed(
    renewedKeys,
    {},
    {
      Device: { 11: { fkHousingId: '1' }, 12: { fkHousingId: '2' }, 13: {} },
      RentAgreement: {
        31: lease('51', '2026-01-01', { abortDate: '2026-03-31' }),
        32: lease('52', '2026-04-01', { reletAgreementId: '31', abortDate: '2026-06-30' }),
        33: lease('53', '2026-07-01', { reletAgreementId: '32' }),
        34: lease('54', '2026-08-01', { reletAgreementId: '33', status: 1 }),
        35: lease('51', '2026-01-01', { abortDate: '2026-03-31' }, '2'),
        36: lease('55', '2026-04-01', {}, '2'),
      },
      LockCode: {
        71: given('51', '2026-03-31'),
        72: given('51', '2026-04-01'),
        73: given('51', '2026-08-01'),
        74: given('', '2026-08-01'),
        75: given('21', '2026-08-01'), // a colleague
        76: given('51', '2026-05-01', { fkDeviceId: '12' }), // a stranger has come after them
        77: given('51', '2026-05-01', { fkDeviceId: '13' }),
      },
      DoorKey: { 81: given('51', '2026-08-01', { givenOn: '2026-02-01 09:00:00' }) }, // taken from a link
    },
  )
  const owners = [71, 72, 73, 74, 75, 76, 77].map((id) => now('LockCode', id)?.givenTo)
  // Code 71 was given on the last day of lease 31 and stays with 51; 72, a day later, falls on the
  // first day of 32 and goes to 52. In August, 33 is the latest lease that isn't a draft, so 73
  // goes to 53. The others stay: 74 has no holder, 21 was never a tenant there, 76 meets a
  // separate stay, and the device of 77 has no room.
  expect(owners).toEqual(['51', '52', '53', '', '21', '51', '51'])
  // The key was created in August, which alone would give it to 53. The link dates from February,
  // and the earlier of the two counts, so lease 31 applies and 51 keeps it.
  expect(now('DoorKey', 81)?.givenTo).toBe('51')
})

test('a migration drops the seller’s account from open settlements, and keeps it for payments under way', () => {
  // Ids give the order of events here: the change compares those of payments and decisions with
  // that of the sale, 31. They are compared as text, so the ids in this test all have two digits.
  // Bills 11 to 13 are of the sold contract, 14 is of another.
  const bill = { contractId: '1', objPersonAccountNo: '111' }
  const now = changed(
    sellersAccounts,
    {},
    {
      RentContractBill: { 11: bill, 12: { ...bill, person: { id: '5' } }, 13: bill, 14: { ...bill, contractId: '2' } },
      Payment: {
        21: { billId: '11', person: { id: '5' } },
        22: { billId: '11' },
        33: { billId: '11', person: { id: '6' } }, // pending for the buyer, who has sold since
      },
      OwnerChange: { 31: { contractId: '1' } },
      Decision: {
        29: { docId: '11', status: 1 },
        32: { docId: '13', status: 1 }, // the buyer has submitted the second
        34: { docId: '11', status: 1, paymentId: '33' },
      },
    },
  )
  // Bill 11 was submitted with decision 29, before the sale, so its account is the seller's and
  // goes; decision 34 is about a payment and doesn't count. Bill 12 has a person and stays as it
  // is. Bill 13 was submitted after the sale, with decision 32, so its account is the buyer's.
  expect([11, 12, 13, 14].map((id) => now('RentContractBill', id)?.objPersonAccountNo)).toEqual([
    undefined,
    ...['111', '111', '111'],
  ])
  // Payment 21 is older than the sale and has a person, so it takes the account along before the
  // bill loses it. Payment 22 has no person, and 33 came after the sale.
  const accounts = [21, 22, 33].map((id) => now('Payment', id)?.person?.account?.bankNo)
  expect(accounts).toEqual(['111', undefined, undefined])
})

test('a migration turns pending claims into payment requests, and deletes all claims', () => {
  // The amount is text, as in the stored claims, and must arrive in the request as a number.
  const claim = { objPersonId: '5', objPersonName: '周敏', applyAmounts: '219.9', applyTime: '2026-12-01 18:20:00' }
  const old = { ...claim, memo: '抱枕', status: 2, fkCompanyId: '3', createTime: '2026-12-02 09:00:00' }
  const now = changed(
    claims,
    {},
    {
      Expense: {
        11: old,
        12: { ...old, status: 3 },
        13: { ...old, applyAmounts: '0' },
        14: { ...old, applyTime: undefined },
      },
      RentProcess: { 21: { processId: 102, levels: [] }, 22: { processId: 102, levels: [{ empIds: ['7'] }] } },
    },
  )
  // The day comes from when the money was spent, not from the creation a day later. Of the two
  // processes the last one counts, so the empty levels of 21 are not used.
  expect(now('RentOtherBill', 11)).toMatchObject({
    applyAmount: 219.9,
    billDate: '2026-12-01',
    createTime: old.createTime,
    levels: [{ empIds: ['7'] }],
    curAuditLevel: 1,
  })
  // Without a time of spending, the day of creation takes its place.
  expect(now('RentOtherBill', 14)?.billDate).toBe('2026-12-02')
  // Claim 12 is no longer pending and 13 is for 0, so neither becomes a request.
  expect([12, 13].map((id) => now('RentOtherBill', id))).toEqual([undefined, undefined])
  // These are gone whether a request came of them or not.
  expect([11, 12, 13].map((id) => now('Expense', id))).toEqual([undefined, undefined, undefined])
})

test('a migration names the account of a shareholder after them, and not after their bank', () => {
  const share = { fkRentPeopleId: '5', accountName: '招商银行', accountMemo: '浦东支行', account: '6214' }
  const request = {
    dividendId: '2',
    objPersonId: '5',
    objPersonAccountName: '招商银行',
    objPersonAccountMemo: '浦东支行',
  }
  // The first has the member's own name already, which is neither a bank's nor the noted account
  // name. The second belongs to nobody on the staff. Both must come back as they were.
  const others = [
    { ...share, accountName: '周敏' },
    { ...share, fkRentPeopleId: '9' },
  ]
  const now = changed(
    colleaguesShares,
    {},
    {
      EnterpriseEmp: { 5: { name: '周敏', accountName: '招商银行' } },
      Shareholding: { 1: { rows: [share, ...others] } },
      RentOtherBill: { 3: { ...request, status: 2 }, 4: { ...request, status: 3 } },
      Payment: { 6: { billId: '4', cashDate: '2026-12-01' } },
    },
  )
  // The bank moves from the name to the memo, in front of the branch and with a space between
  // them, so that no part of the account gets lost.
  const right = { accountName: '周敏', accountMemo: '招商银行 浦东支行' }
  expect(now('Shareholding', 1)?.rows).toEqual([{ ...share, ...right }, ...others])
  // Request 4 has status 3 and its one payment has a `cashDate`, so it is paid and keeps the
  // account that was used. Request 3 is still open and is corrected.
  expect([3, 4].map((id) => now('RentOtherBill', id)?.objPersonAccountName)).toEqual(['周敏', '招商银行'])
})

test('a migration drops the accounts of shares that are on the cards of the shareholders, and keeps others', () => {
  const share = (fkRentPeopleId: string, account: string) => ({ fkRentPeopleId, ratio: '25', account })
  // The card of 6 has the same account but no bank. Dropping the share's copy would lose the bank,
  // so the row has to keep its account.
  const lacking = { ...share('6', '333'), accountMemo: '工商银行' } // the bank isn't on the card
  // Shareholder 5 is a colleague, whose card has its number in `accountNo`; 6 is not and has it in
  // `account`. Both forms have to be compared.
  const rows = [share('5', '111'), share('5', '222'), share('6', '333'), share('6', '111'), lacking]
  const now = changed(
    sharesAccounts,
    {},
    {
      EnterpriseEmp: { 5: { accountNo: '111' } },
      RentPeople: { 6: { account: '333' } },
      Shareholding: { 1: { rows } },
      RentInvest: { 2: { investRollFormList: rows } },
    },
  )
  // The first and third rows repeat their own card and are emptied. The fourth has 111, which is
  // on a card, but on that of 5 and not of 6, so it stays.
  const left = [undefined, '222', undefined, '111', '333']
  expect(now('Shareholding', 1)?.rows.map(({ account }: Doc) => account)).toEqual(left)
  // Dividends keep their rows under another field but must follow the same rule as the shares.
  expect(now('RentInvest', 2)?.investRollFormList.map(({ account }: Doc) => account)).toEqual(left)
})

test('a migration notes the phone numbers of former members, but not of those who came with a company', () => {
  const left = { status: 0, mobile: '136', joinDate: '2026-01-01' }
  // Members 2 and 3 differ from 1 in one field each, the first day and the status, so each
  // condition is tested by itself.
  const EnterpriseEmp = { 1: left, 2: { ...left, joinDate: undefined }, 3: { ...left, status: 1 } }
  const now = changed(formerPhones, {}, { EnterpriseEmp })
  // The number is the key and the member's id the value.
  expect([1, 2, 3].map((id) => now('EnterpriseEmp', id)?.formerPhones)).toEqual([{ 136: '1' }, undefined, undefined])
})

test('a migration deletes noted phone numbers that a colleague already had, and changes no other member', () => {
  // Member 1 has noted four numbers as their own. Each of them meets a different colleague below,
  // which makes four separate cases.
  const notes = (id: number) => ({ formerPhones: { 131: `${id}`, 132: `${id}`, 133: `${id}`, 134: `${id}` } })
  const EnterpriseEmp = {
    1: notes(1),
    2: { mobile: '131', fkUserId: '8' },
    3: { mobile: '132', fkUserId: '', formerPhones: { 132: '3' } }, // returns with the dissolved team
    4: { mobile: '139', fkUserId: '9', formerPhones: { 133: '7' } }, // had the number until later
    5: { mobile: '134', fkUserId: '' }, // waits, since somebody else has had the number
  }
  // The dissolved team lists member 3 with a user under `ended`, so they count as having their
  // number although their own `fkUserId` is empty.
  const now = changed(
    colleaguesPhones,
    { Enterprise: { team: { ended: [{ id: '3', fkUserId: '6' }] } } },
    { EnterpriseEmp },
  )
  // Number 131 is in use by member 2, 132 by the returning member 3, and 133 was noted by member 4
  // for somebody else. Member 5 has 134 but no user and isn't returning, so that note of member 1
  // stays.
  expect(now('EnterpriseEmp', 1)?.formerPhones).toEqual({ 134: '1' })
  // For 3 and 4 the change returns the same notes as before. Their revisions must not count up, so
  // an equal value may not be written as a new one.
  expect([2, 3, 4, 5].map((id) => now('EnterpriseEmp', id)?.revision)).toEqual(['2.1', '3.1', '4.1', '5.1'])
})

test('a migration gives the serial numbers of moved devices to their new team, and frees those of deleted teams', () => {
  const now = changed(
    serials,
    {
      Enterprise: { 1: { deleted: true } },
      DeviceSerial: {
        11: { sn: 'ab1', team: '1' }, // moved before its first team was deleted
        12: { sn: 'AB2', team: '1' },
        13: { sn: 'AB3', team: 'team' },
      },
    },
    { Device: { 21: { sn: 'AB1' }, 23: { sn: 'AB3' } } },
  )
  // The serial 'ab1' matches the device 'AB1', because both go through `serialOf`; it moves to the
  // team that has the device. No device has AB2, so its record is removed. AB3 is already with its
  // holder and stays.
  expect([11, 12, 13].map((id) => now('DeviceSerial', id)?.team)).toEqual(['team', undefined, 'team'])
})

test('a migration finds invoices by the name of their buyer', () => {
  // There is a code already, and it must be replaced, not just filled in where it is missing.
  const now = changed(buyers, {}, { RentInvoiceApply: { 1: { companyName: '朗月', companyCode: '无' } } })
  expect(now('RentInvoiceApply', 1)?.companyCode).toBe('朗月')
})

test('a migration notes in leases what was agreed with their tenants, and which rooms are reserved', () => {
  // Builds a signed lease of the given rooms; `more` can replace the status, as it does for lease
  // 12.
  const lease = (begDate: string, rooms: number[], more: object = {}) => ({
    status: 2,
    begDate,
    housingFormList: rooms.map((room) => ({ fkHousingId: `${room}` })),
    ...more,
  })
  const now = changed(
    roomStates,
    {},
    {
      RentHousing: {
        1: { agreementStatus: 4 },
        2: { agreementStatus: 1 }, // let to the next tenant
        3: { agreementStatus: 2 },
        4: { agreementStatus: 0 }, // its tenant has left before the end
        5: { agreementStatus: 2 },
        6: { agreementStatus: 2 },
        7: { agreementStatus: 1 },
        8: { agreementStatus: 1 }, // reserved, then its lease was prolonged
      },
      PredetermineHome: { 31: { status: 2, housingIds: ['3', '8'], before: { 3: 3, 8: 0 } } },
      RentAgreement: {
        11: lease('2026-01-01', [1, 2, 3, 4, 5], { roomsLeft: { 1: 1 }, vacated: { 4: '2026-12-01 09:00:00' } }),
        12: lease('2027-01-01', [2], { status: 1, roomsBefore: { 2: 4 } }),
        13: lease('2026-01-01', [7]),
      },
    },
  )
  // Room 1 takes 4 from its own state, and the old note of 1 is replaced. Room 2 is let again, so
  // its 4 comes from `roomsBefore` of the next lease; room 3 has its 3 from the reservation. Room
  // 4 is vacant and `vacated`, so its 0 counts as a state and must not be taken for none. Room 5
  // is merely reserved, which says nothing about the tenant, so it is left out.
  expect([11, 12, 13].map((id) => now('RentAgreement', id)?.roomsLeft)).toEqual([
    { 1: 4, 2: 4, 3: 3, 4: 0 },
    undefined,
    undefined,
  ])
  // Nothing is to be noted for room 7, so its lease must not get a new revision.
  expect(now('RentAgreement', 13)?.revision).toBe('13.1')
  // Room 3 stays reserved, as reservation 31 is open. Rooms 5 and 6 have none: 5 has a lease and
  // becomes let, 6 has no lease and becomes vacant. Room 8 was let, but the open reservation wins.
  expect([3, 5, 6, 8].map((id) => now('RentHousing', id)?.agreementStatus)).toEqual([2, 1, 0, 2])
})

test('a migration rejects withdrawn claims and shares of dividends, and keeps other drafts', () => {
  const RentOtherBill = {
    1: { status: 1, claimedAt: '2026-12-01 09:00:00' },
    2: { status: 1, dividendId: '9' },
    3: { status: 1 },
    4: { status: 2, dividendId: '9' },
  }
  const now = changed(withdrawnClaims, {}, { RentOtherBill })
  // Request 3 is a draft with neither mark of a claim or dividend, so it stays one. Request 4 is
  // from a dividend but isn't a draft.
  expect([1, 2, 3, 4].map((id) => now('RentOtherBill', id)?.status)).toEqual([4, 4, 1, 2])
})

test('a migration lets others be sent to repairs whose repairer has left', () => {
  // Number 132 belongs to a member who left and to one who is there, so a repair with it can't be
  // called abandoned.
  const EnterpriseEmp = {
    1: { status: 0, mobile: '131' },
    2: { status: 0, mobile: '132' },
    3: { status: 1, mobile: '132' },
  }
  // Gives the repairs the ids 10, 11 and 12 in the order of the numbers. Nobody on the staff has
  // 133, neither former nor present.
  const RentRepairReport = Object.fromEntries(
    ['131', '132', '133'].map((maintenancePhone, at) => [at + 10, { status: 2, maintenancePhone }]),
  )
  // Runs the same staff and repairs once more under another status of the team itself.
  const states = (status: number) => {
    const now = changed(repairs, { Enterprise: { team: { status } } }, { EnterpriseEmp, RentRepairReport })
    return [10, 11, 12].map((id) => now('RentRepairReport', id)?.status)
  }
  // In an active team, repair 10 alone loses its repairer. With status 0 the whole team is over
  // and is skipped, so even 10 keeps its state.
  expect([states(1), states(0)]).toEqual([
    [1, 2, 2],
    [2, 2, 2],
  ])
})
