import { nextTick, shallowRef } from 'vue'
import { expect, test } from 'vitest'
import { useTicks } from './useTicks'

const make = (...ids: number[]) => ids.map((id) => ({ id, pay: `${id}.1`, locked: id > 8 }))

test('a batch list sums up what is ticked; its 全选 changes only by a tap, and a reload starts anew', async () => {
  const rows = shallowRef(make(1, 2))
  const ticks = useTicks(rows, { amount: 'pay' })
  rows.value.forEach(ticks.toggle)
  expect(ticks.bar.value).toEqual({ allChecked: false, selectNum: 2, totalAmount: 3.2, selectAmount: 3.2 })

  ticks.toggleAll()
  rows.value = [...rows.value, ...make(3)]
  await nextTick()
  expect(ticks.bar.value).toEqual({ allChecked: true, selectNum: 2, totalAmount: 6.3, selectAmount: 3.2 })

  rows.value = make(1, 2)
  await nextTick()
  expect(ticks.bar.value).toMatchObject({ allChecked: false, selectNum: 0 })
})

test('a selection page starts from what was chosen, and 全选 follows the rows', async () => {
  const rows = shallowRef(make())
  const ticks = useTicks(rows, { chosen: make(2, 1), may: (row) => !row.locked })
  rows.value = make(1, 2)
  await nextTick()
  expect([ticks.ticked.value.map((row) => row.id), ticks.allChecked.value]).toEqual([[1, 2], true])
  ticks.toggle(rows.value[0]!)
  expect([ticks.ticked.value.map((row) => row.id), ticks.allChecked.value]).toEqual([[2], false])

  rows.value = make(1, 2, 9)
  await nextTick()
  rows.value.forEach((row) => ticks.isTicked(row) || ticks.toggle(row))
  expect([ticks.ticked.value.map((row) => row.id), ticks.allChecked.value]).toEqual([[1, 2], false])
  ticks.toggleAll()
  expect([ticks.ticked.value.length, ticks.allChecked.value]).toEqual([2, true])
  ticks.toggleAll()
  expect(ticks.ticked.value).toEqual([])
})
