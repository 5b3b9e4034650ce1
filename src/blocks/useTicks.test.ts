/*
 * Runs `useTicks` on a hand-made list, without a component, and follows its ticks through taps,
 * updates and reloads. The tests differ in what they pass: nothing chosen, a choice given at the
 * start, or stored ids set before any rows exist.
 */
import { nextTick, ref, shallowRef } from 'vue'
import { expect, test } from 'vitest'
import { useTicks } from './useTicks'

const make = (...ids: number[]) => ids.map((id) => ({ id, pay: `${id}.1`, locked: id > 8 }))

/** a list with these rows, which `begin` replaces and `go` updates */
function listOf(...ids: number[]) {
  const list = { rows: shallowRef(make(...ids)), begun: ref(0) }
  // Changing `begun` marks a reload, which `go` alone doesn't. Both return the promise of
  // `nextTick`, since the watchers run only then.
  const begin = (...ids: number[]) => (list.begun.value++, go(make(...ids)))
  const go = (rows: ReturnType<typeof make>) => ((list.rows.value = rows), nextTick())
  return { list, begin, go }
}

test('a batch list totals the ticked rows; 全选 changes only by a tap, and a reload clears it', async () => {
  const { list, begin, go } = listOf(1, 2)
  const ticks = useTicks(list, { amount: 'pay' })
  list.rows.value.forEach(ticks.toggle)
  expect(ticks.bar.value).toEqual({ allChecked: false, selectNum: 2, totalAmount: 3.2, selectAmount: 3.2 })

  ticks.toggleAll()
  await go([...list.rows.value, ...make(3)])
  // Row 3 arrives unticked: the total grows by 3.1 to 6.3, while 全选 stays on.
  expect(ticks.bar.value).toEqual({ allChecked: true, selectNum: 2, totalAmount: 6.3, selectAmount: 3.2 })

  await go([{ ...list.rows.value[0]!, pay: '0.5' }, ...list.rows.value.slice(1)])
  // The tick now holds the new version of row 1: 0.5 + 2.1 = 2.6.
  expect(ticks.bar.value).toMatchObject({ selectNum: 2, selectAmount: 2.6 })

  await begin(1, 2)
  expect(ticks.bar.value).toMatchObject({ allChecked: false, selectNum: 0 })
})

test('a selection page starts from the given choice, and 全选 follows the rows', async () => {
  const { list, begin } = listOf()
  const ticks = useTicks(list, { chosen: make(2, 1), may: (row) => !row.locked })
  await begin(1, 2)
  // The choice was given as 2, 1, but ticked rows come in the list's order.
  expect([ticks.ticked.value.map((row) => row.id), ticks.allChecked.value]).toEqual([[1, 2], true])
  ticks.toggle(list.rows.value[0]!)
  expect([ticks.ticked.value.map((row) => row.id), ticks.allChecked.value]).toEqual([[2], false])

  await begin(1, 2, 9)
  list.rows.value.forEach((row) => ticks.isTicked(row) || ticks.toggle(row))
  // Row 9 is locked, so its toggle is ignored, and one unticked row keeps 全选 off.
  expect([ticks.ticked.value.map((row) => row.id), ticks.allChecked.value]).toEqual([[1, 2], false])
  ticks.toggleAll()
  // A tap sets 全选 directly, even though row 9 stays unticked.
  expect([ticks.ticked.value.length, ticks.allChecked.value]).toEqual([2, true])
  ticks.toggleAll()
  expect(ticks.ticked.value).toEqual([])
})

test('a stored choice keeps ids whose rows have not loaded yet', async () => {
  const { list, begin, go } = listOf()
  const ticks = useTicks(list)
  ticks.set(['1', 3])
  await begin(1, 2)
  // Id 3 has no row yet, so it's missing from `ticked` but kept in `ids`, as text.
  expect([ticks.ticked.value.map(({ id }) => id), ticks.ids.value]).toEqual([[1], ['1', '3']])
  await go([...list.rows.value, ...make(3)])
  expect(ticks.ticked.value.map(({ id }) => id)).toEqual([1, 3])
})
