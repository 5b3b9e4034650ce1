import { deviceTypes } from '../../../src/records/device'
import type { Sample } from '../../kernel/sample'

export const after = ['rooms', 'contracts']

const { electricity, water, access } = deviceTypes

/** Some rooms have a door that knows its people, and meters that are read from afar. */
export function fill(sample: Sample) {
  const { today, world } = sample
  const rooms = ['room.let', 'room.vacant', 'room.sublet'].map((name) => world.need('RentHousing', sample.id(name)))
  for (const [index, { id: fkHousingId, fkBuildingId, houseNo }] of rooms.entries()) {
    const serial = (kind: string) => `${kind}${20260300 + index}`
    const place = { fkHousingId, fkBuildingId, status: 1 }
    const openLog = `${today} 08:5${index} 林晓 刷脸开门`
    const door = { name: `${houseNo}门禁`, deviceName: `${houseNo}门禁`, source: index ? 1 : 3, rssi: 24, openLog }
    world.add('Device', { ...place, ...door, typeId: access, sn: serial('MJ'), deviceId: serial('MJ') })
    if (index === 1) continue
    const meter = (typeId: number, deviceName: string, device: string, battery: string, balance: number) =>
      world.add('Device', {
        ...place,
        typeId,
        deviceName,
        device,
        deviceId: device,
        battery,
        balance,
        rssi: 12 + index,
      })
    meter(electricity, `${houseNo}电表`, serial('DB'), '00128645', 126.5)
    meter(water, `${houseNo}水表`, serial('SB'), '00003120', 8.2)
  }
}
