/*
 * Fills the sample world with reservations by calling the same API as the pages, so rooms, tenants
 * and bills change just as in real use. `fill` takes rooms from one list of vacant ones, sets the
 * sample's clock to the day of each step and then makes the call. Some reservations are ended
 * again, and others get marks under which tests find them.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { payCycles } from '../../../src/records/reservation'
import { roomStates } from '../../../src/records/room'
import type { Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'

export const after = ['rooms', 'contracts']

const clients = [
  '沈嘉禾',
  '上海澜悦文化传播有限公司',
  '顾一帆',
  '欧阳明轩',
  '方静怡',
  '苏州锦年装饰工程有限公司',
  '贺小川',
  '唐糖',
]

/** Reservations in every state: one that is overdue, one of a room whose tenant is still there, some that came to nothing. */
export function fill(sample: Sample) {
  const { today, world } = sample
  const day = (days: number) => dayjs(today).add(days, 'day').format('YYYY-MM-DD')
  // Rooms without a reference price are left out, since rent and deposit are derived from it. Each
  // `shift()` below removes a room, so none is reserved twice.
  const free = world
    .by('RentHousing', 'type', 2)
    .filter(({ agreementStatus, refPrice }) => agreementStatus === roomStates.vacant && refPrice)

  // Reserves as of day `from`, counted from today, and returns the new id. Rent is the sum of the
  // rooms' prices and the deposit half of it, rounded: 9800 gives 4900. `index` picks the client
  // and varies phone, paper number and payment cycle.
  const reserve = (index: number, from: number, until: number, ...rooms: Doc[]): string => {
    sample.at(day(from))
    const name = clients[index % clients.length]!
    const firm = name.endsWith('公司')
    const moonRent = rooms.reduce((total, room) => total + Number(room.refPrice || 0), 0)
    return sample.call(appApi.addPredetermineHome, {
      id: '',
      housingIds: rooms.map(({ id }) => id),
      predetermineName: name,
      phone: `139${String(16880000 + index * 137)}`,
      ccName: firm ? '营业执照' : '身份证',
      ccCode: firm ? `91310115MA1K3X${4000 + index}` : `3101151990031${String(24001 + index * 3)}`,
      collectionCycle: payCycles[index % payCycles.length],
      moonRent: String(moonRent),
      deposit: String(Math.round(moonRent / 2)),
      collectionMoney: String(Math.round(moonRent / 2)),
      collectionTime: day(from),
      lastSettleInTime: day(until),
      memo: '约定事项：\n1. 付款方式（押二付三）\n2. 交房前粉刷墙面',
    }).id
  }

  const left = reserve(2, -40, -25, free.shift()!)
  // One day after the last day to move in, day -25, so the reservation can end by default. The
  // cancelled one below ends on day -15, well before its last day 10.
  sample.at(day(-24))
  sample.call(newfunctionApi.defaultPredetermineHome, { id: left, cashDate: day(-24), amount: 0 })
  const cancelled = reserve(3, -20, 10, free.shift()!)
  sample.at(day(-15))
  sample.call(appApi.cancelPredetermine, { id: cancelled, status: 0 })

  sample.mark('reservation.late', reserve(4, -18, -3, free.shift()!))
  // Leaves out the room marked `room.sublet`, so tests that use that room find it unreserved.
  const sublet = world
    .by('RentHousing', 'agreementStatus', roomStates.sublet)
    .find(({ id }) => id !== sample.id('room.sublet'))!
  sample.mark('reservation.let', reserve(5, -4, 20, sublet))
  reserve(1, -3, 12, free.shift()!, free.shift()!)
  const kept = free.shift()!
  sample.mark('room.reserved', kept.id)
  sample.mark('reservation.main', reserve(0, -1, 14, kept))
}
