// @vitest-environment node
import { expect, test } from 'vitest'
import { sum } from '../../src/utils/money'
import { openService } from '../../tests/service'
import type { Doc } from '../kernel/store'
import { balance } from './balance'
import { amountForRooms, flows } from './flows'

test('the parts of all flows add up to their total, however they are divided', async () => {
  const { w, id, does } = await openService()
  const total = (query: object = {}) => sum(flows(w, query).map(({ amount }) => amount))
  const over = (key: string, values: readonly unknown[]) => sum(values.map((value) => total({ [key]: value })))
  const idsOf = (docs: Doc[]) => docs.map((doc) => doc.id)

  const all = flows(w)
  expect(all.length).toBeGreaterThan(100)
  expect(all.map(({ date }) => date)).toEqual(
    all
      .map(({ date }) => date)
      .toSorted()
      .toReversed(),
  )
  expect(over('billYear', [2024, 2025, 2026])).toBe(total())
  // `flows` compares both sides as numbers, so 0 picks the flows that aren't final and the text
  // '1' the final ones; together they cover each flow once.
  expect(over('finalAuditFlag', [0, '1'])).toBe(total())

  // A bill without rooms matches no room or building query, so its amount stays out of the
  // expected sum.
  const ofRooms = sum(all.map(({ amount, bill }) => (bill.rooms.length ? amount : 0)))
  expect(over('fkHousingId', idsOf(w.all('RentHousing')))).toBe(ofRooms)
  expect(over('fkBuildingId', idsOf(w.all('RentBuilding')))).toBe(ofRooms)
  const ofSubjects = sum(all.map(({ amount, bill }) => (bill.feeItemId ? amount : 0)))
  expect(over('fkFeeItemId', idsOf(w.by('RentFeeItem', 'level', 1)))).toBe(ofSubjects)

  // `flows` lists only the bank fee of a transfer, not the sum moved, so transfers have to go
  // before the flows alone can explain the balance.
  does(() => idsOf(w.all('RentTransfer')).forEach((transfer) => w.remove('RentTransfer', transfer)))
  const account = w.need('RentAccount', id('account.main'))
  const [received, paid] = [1, 2].map((inOutType) => total({ fkAccountId: account.id, inOutType }))
  expect(balance(w, account)).toBe(sum([account.opening, received, -paid!]))
})

test('an amount shared by rooms adds up to the cent', () => {
  const rooms = ['a', 'b', 'c']
  // 10000 cents over three rooms are cut to 3333 each, and the last room gets 100 - 66.66 = 33.34.
  expect(rooms.map((one) => amountForRooms(100, rooms, (room) => room === one))).toEqual([33.33, 33.33, 33.34])
  // Of 7 cents, a and b get 2 each and c gets 3, so b and c have 0.02 + 0.03.
  expect(amountForRooms(0.07, rooms, (room) => room !== 'a')).toBe(0.05)
})
