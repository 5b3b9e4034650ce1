// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../src/api/workOvertimeApi'
import { openService, type TestService } from '../../tests/service'
import type { Doc } from '../kernel/store'
import { discard, lock, save } from './contracts'
import { end, goOn } from './endings'

const [door, lockSerial] = ['MJ20260301', 'MS20260302']
const tenants = { old: '13611120451', next: '13911120452' }

let service: TestService
let w: TestService['w']
let does: TestService['does']
let device: (sn: string) => Doc
let sign: (fkTenantTel: string, begDate?: string, endDate?: string) => Doc
beforeEach(async () => {
  service = await openService()
  ;({ w, does } = service)
  device = (sn) => w.by('Device', 'sn', sn)[0]!
  const room = w.need('RentHousing', service.id('room.vacant'))
  // one room has a controller and a lock
  does(() => w.put('Device', device(lockSerial).id, { fkHousingId: room.id }))
  const form = service.ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.main') })
  const housingFormList = [{ fkHousingId: room.id }]
  const terms = { ...form, id: '', fkPredId: '', fkCompanyId: room.fkCompanyId, housingFormList }
  sign = (fkTenantTel, begDate = '2026-12-01', endDate = '2026-12-20') =>
    does(() => save(w, 'lease', { ...terms, fkTenantId: fkTenantTel, fkTenantTel, begDate, endDate }))
})
/** whose phone opens the door, and the codes that open the lock */
const ways = () => [
  ...w
    .by('DoorKey', 'fkDeviceId', device(door).id)
    .filter(isGood)
    .flatMap(({ status, phone }) => (status ? phone : [])),
  ...w
    .by('LockCode', 'fkDeviceId', device(lockSerial).id)
    .filter(isGood)
    .map(({ pwd }) => pwd),
]
const isGood = ({ endtime, endTime = endtime }: Doc) => endTime >= w.now
const inForce = (lease: Doc) => does(() => lock(w, 'lease', lease.id))
const over = (lease: Doc) => does(() => end(w, 'lease', lease.id, { abortDate: w.today }))

test('keys and codes end with a lease, unless its tenant stays', () => {
  const { old, next } = tenants
  const all = [old, next, '405172', '918364']
  const first = inForce(sign(old))
  const renewed = inForce(sign(old, '2026-12-21', '2026-12-22'))
  over(first)
  expect(ways()).toEqual(all)

  const later = {
    startTime: '2026-12-23 08:00:00',
    endTime: '2027-12-22 08:00:00',
    pwd: '730915',
    fkDeviceId: device(lockSerial).id,
  }
  does(() => w.add('LockCode', later))
  const successor = sign(next, '2026-12-23', '2027-12-22')
  over(renewed)
  expect(ways()).toEqual([next, '730915'])
  does(() => discard(w, 'lease', successor.id))
  expect(ways()).toEqual([])
})

test('keys are good until the day is over on which a lease ends, also when that is put off', () => {
  const lease = inForce(sign(tenants.old))
  const ends = (abortDate: string) => does(() => end(w, 'lease', lease.id, { abortDate }))
  ends('2026-12-24')
  for (const [day, left] of [
    ['2026-12-24', 4],
    ['2026-12-25', 4],
    ['2026-12-26', 0],
  ] as const) {
    w.clock.set(day)
    service.ask(leaseApi.detailRentAgreement, { reqId: lease.id })
    expect(ways()).toHaveLength(left)
    if (day === '2026-12-24') ends('2026-12-25')
  }
  const told = w.by('Message', 'header', '门禁待处理').filter(({ toId }) => toId === w.member!.id)
  expect(told.at(-1)!.message).toMatch(/已终止，.*3张门卡不会/)
})

test('whoever stays after all gets in as before, whenever they were to leave', () => {
  const lease = inForce(sign(tenants.old))
  const keys = () => w.by('DoorKey', 'fkDeviceId', device(door).id).map(({ endtime }) => endtime)
  const [all, before] = [ways(), keys()]
  over(lease)
  expect(ways()).toEqual([])
  does(() => goOn(w, 'lease', lease.id))
  expect([ways(), keys()]).toEqual([all, before])
})

test('whoever does not come after all loses their key, and nobody else', () => {
  inForce(sign(tenants.old))
  does(() => discard(w, 'lease', sign(tenants.next, '2026-12-23', '2027-12-22').id))
  expect(ways()).toEqual([tenants.old, '405172', '918364'])
})

test('what cannot end by itself is named before a lease ends or a device is removed', () => {
  const { id } = inForce(sign(tenants.old))
  const doorsLeft = () => service.ask(leaseApi.detailRentAgreement, { reqId: id }).doorsLeft
  expect(doorsLeft()).toMatch(/门锁”的2个指纹、1张门卡不会.*门禁”的3张门卡不会/)
  does(() => w.put('Device', device(lockSerial).id, { status: 0, nonc: 0 }))
  expect(doorsLeft()).toContain('常开状态、2个指纹、1张门卡、2个密码')
  over(w.need('RentAgreement', id))
  expect(ways()).toEqual(['405172', '918364']) // an offline lock cannot be told
})

test('a device that leaves its room, or whose room is deleted, is free and takes no codes along', () => {
  const { ask, answer, id } = service
  const [mbkHousingId, other] = [id('room.vacant'), id('room.let')]
  ask(workOvertimeApi.deviceJCBindOtherHouse, { mbkHousingId, deviceId: device(lockSerial).id })
  expect(ways()).toEqual(Object.values(tenants))
  ask(newfunctionApi.delectHouse, { reqId: mbkHousingId })
  expect(ways()).toEqual([])
  const deviceIds = w.by('Device', 'fkHousingId', other).map((one) => one.id)
  const bound = { deviceType: 3, mbkHousingId: other, deviceIds: [...deviceIds, device(door).id] }
  expect(answer(workOvertimeApi.deviceBindHousing, bound).code).toBe(200)
})
