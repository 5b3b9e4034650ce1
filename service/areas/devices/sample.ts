/*
 * Fills the sample world with doors and meters and the access data around them, mostly by calling
 * the app's own endpoints through sample.call. Devices are registered first, because binding,
 * cards and openings then look them up by serial number. sample.at moves the date from 300 days
 * ago up to today, so the steps have to stay in chronological order. Battery levels, balances, key
 * applications and device status are written straight into the world instead.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { deviceApi } from '../../../src/api/deviceApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { accessTypes, deviceTypes } from '../../../src/records/device'
import type { Sample } from '../../kernel/sample'

export const after = ['rooms', 'contracts']

const { controller, face, lock, wifiLock, speaker } = accessTypes
const { electricity, water } = deviceTypes

/** Doors with access data, and meters that are read remotely: in rooms, without a room, and some offline. */
export function fill(sample: Sample) {
  const { today, world } = sample
  // With today at 2026-12-22, ago(300) gives 2026-02-25 and ago(0) gives today.
  const ago = (days: number) => dayjs(today).subtract(days, 'day').format('YYYY-MM-DD')
  const rooms = ['let', 'vacant', 'sublet'].map((name) => world.need('RentHousing', sample.id(`room.${name}`)))
  const [first, second, third] = rooms.map(({ houseNo }) => houseNo as string)
  // A serial number has to be registered before it is looked up: otherwise this is undefined, and
  // reading its id fails.
  const find = (sn: string) => world.by('Device', 'sn', sn)[0]!

  sample.at(ago(300))
  for (const [name, sn, type, money] of [
    ['园区北门', 'MJ20260311', controller, '2680'],
    ['储藏室门锁', 'MS20260317', wifiLock, '899'],
    ['前台云喇叭', 'LB20260305', speaker, '268'],
    [`${third}门锁`, 'MS20260302', lock, '1299'],
    [`${second}门禁`, 'MJ20260301', controller, '1980'],
    [`${first}人脸门禁`, 'RL20260300', face, '3280'],
  ] as const)
    sample.call(appApi.entranceguardRegister, { sn, name, type, money })
  for (const [deviceName, device, deviceType, battery, balance] of [
    ['备用电表', 'DB20260309', electricity, '00000000', 0],
    [`${third}水表`, 'SB20260302', water, '00001752', 31.4],
    [`${third}电表`, 'DB20260302', electricity, '00093310', 4.6],
    [`${first}水表`, 'SB20260300', water, '00003120', 8.2],
    [`${first}电表`, 'DB20260300', electricity, '00128645', 126.5],
  ] as const) {
    sample.call(deviceApi.ammeterInstall, { device, deviceName, deviceType, money: '260' })
    // The installation call above carries neither value, so both are added to the stored device
    // afterwards.
    world.put('Device', find(device).id, { battery, balance })
  }

  // The room is an index into rooms: 0 is let, 1 vacant, 2 sublet. Below, type 1 goes with
  // electricity meters, 2 with water meters and 3 with doors. Devices that are not bound here stay
  // without a room.
  const bind = (room: number, deviceType: number, ...serials: string[]) =>
    sample.call(workOvertimeApi.deviceBindHousing, {
      deviceType,
      mbkHousingId: rooms[room]!.id,
      deviceIds: serials.map((sn) => find(sn).id),
    })
  bind(0, 1, 'DB20260300')
  bind(0, 2, 'SB20260300')
  bind(0, 3, 'RL20260300')
  bind(1, 3, 'MJ20260301')
  bind(2, 1, 'DB20260302')
  bind(2, 2, 'SB20260302')
  bind(2, 3, 'MS20260302')

  const door = 'MJ20260301'
  // The period spans 360 days around today, so the openings below, at most 21 days old, fall
  // inside it.
  const year = {
    starttime: `${ago(200)} 09:00:00`,
    endtime: `${dayjs(today).add(160, 'day').format('YYYY-MM-DD')} 18:00:00`,
  }
  const terms = { ...year, isShare: false, isManager: false, isAudit: false, shareNum: 0, openNum: 0, status: 0 }
  // Stores an application with isAudit false. The first two are then passed to addcard with
  // isAudit true, which wins because it follows the spread; the two at the end stay unaudited.
  const apply = (name: string, phone: string, notes: string) =>
    world.add('DoorKey', { ...terms, name, owner: name, phone, notes, fkDeviceId: find(door).id })
  sample.at(ago(200))
  for (const [name, phone, notes] of [
    ['沈嘉禾', '13611120451', '1201租户'],
    ['顾北辰', '13911120452', '保洁，工作日上午'],
  ] as const)
    sample.call(deviceApi.addcard, { ...apply(name, phone, notes), sn: door, isAudit: true })
  for (const [cardsn, cardholder] of [
    ['5A0C77E1', '沈嘉禾'],
    ['8F21B6D4', '顾北辰'],
    ['C4139E02', ''],
  ] as const)
    sample.call(deviceApi.addcard, { sn: door, cardsn, cardholder, endtime: year.endtime })

  const validity = { start_time: year.starttime, end_time: year.endtime, device_sn: 'MS20260302' }
  for (const name of ['程予安', '程小雨']) sample.call(deviceApi.fpaddVtwo, { ...validity, name })
  for (const pwd of ['405172', '918364']) sample.call(deviceApi.pwdaddVtwo, { ...validity, pwd })
  sample.call(deviceApi.iccardaddVtwo, { ...validity, card_id: '77D0A13C' })

  for (const [sname, stelephoneNumber, picURI, itype] of [
    ['程予安', '13511120461', 'upload/device/face1.svg', 1],
    ['林晓', '13800138000', 'upload/device/face2.svg', 0],
  ] as const) {
    const times = { startTime: year.starttime, endTime: year.endtime }
    sample.call(deviceApi.addFace, { device_sn: 'RL20260300', sname, stelephoneNumber, picURI, itype, ...times })
  }

  // The days descend so that time only moves forward, and the last round leaves the date on today
  // for the applications that follow.
  for (const days of [21, 9, 3, 1, 0]) {
    sample.at(ago(days))
    for (const sn of [door, 'MJ20260311', 'MS20260302', 'RL20260300']) sample.call(appApi.entranceguardOpen, { sn })
  }
  apply('宋知微', '13711120453', '新入职，需要刷手机进门')
  apply('欧阳明轩', '13811120454', '')
  for (const sn of ['MS20260317', 'DB20260309']) world.put('Device', find(sn).id, { status: 0 })
}
