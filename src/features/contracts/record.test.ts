/*
 * Checks how a stored contract becomes the form of its renewal or of its own correction.
 */
import { expect, test } from 'vitest'
import type { Contract, ContractRoom } from '@/records/contract'
import { followingContract, storedContract } from './record'

// The earlier of both dates counts, plus one day: an end on 2026-12-22 comes after 2026-11-30 and
// changes nothing.
test.each([
  ['2026-11-30', '', '2026-12-01'],
  ['2026-11-30', '2026-10-15', '2026-10-16'],
  ['2026-11-30', '2026-12-22', '2026-12-01'],
])('the renewal of a contract until %s that was ended on "%s" begins on %s', (endDate, abortDate, begDate) => {
  expect(followingContract({ endDate, abortDate } as Contract).begDate).toBe(begDate)
})

test('the form of a contract has the current areas of its rooms, and the signed ones of deleted rooms', () => {
  const room = (fkHousingSize: number) => ({ id: '1', fkHousingId: '1', fkHousingName: '东城1', fkHousingSize })
  // The first room takes its `houseSize` of 100 over 62, the second has none and keeps 20, hence
  // 120.
  const housingFormList: ContractRoom[] = [{ ...room(62), houseSize: 100 }, room(20)]
  const form = storedContract({ housingFormList } as Contract)
  expect(form).toMatchObject({ housingFormList: [room(100), room(20)], showHouseSize: 120 })
  // Checked separately, as `toMatchObject` ignores additional properties.
  expect(form.housingFormList[0]).not.toHaveProperty('houseSize')
})
