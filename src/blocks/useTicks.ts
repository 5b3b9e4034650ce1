import { computed, ref, shallowReactive, watch, type Ref } from 'vue'
import { calcCommonAmount } from '@/utils/common'

interface Ticks<Row> {
  /** rows that may be ticked, where not all may */
  may?: (row: Row) => boolean
  /** the field that is summed up */
  amount?: keyof Row & string
  /** 全选 follows the rows: it is on while all of them are ticked. Otherwise only a tap on it changes it. */
  follow?: boolean
  /** The rows chosen before, on a selection page: there what is ticked stays so, even where a search hides it. */
  chosen?: readonly Row[]
}

/** Ticked rows of a list. 全选 means those that are loaded. */
export function useTicks<Row extends { id?: string | number | null }>(
  rows: Readonly<Ref<readonly Row[]>>,
  { may = () => true, amount, chosen, follow = Boolean(chosen) }: Ticks<Row> = {},
) {
  const idOf = (row: Row) => String(row.id)
  const marked = shallowReactive(new Map(chosen?.map((row) => [idOf(row), row])))
  const allChecked = ref(false)
  const isTicked = (row: Row) => marked.has(idOf(row))
  const ticked = computed(() => {
    const loaded = new Set(rows.value.map(idOf))
    return [...rows.value.filter(isTicked), ...[...marked.values()].filter((row) => !loaded.has(idOf(row)))]
  })
  const sum = (some: readonly Row[]) => (amount ? calcCommonAmount(some as readonly object[], amount) : 0)

  function compare() {
    if (follow) allChecked.value = rows.value.length > 0 && rows.value.every(isTicked)
  }
  function clear() {
    marked.clear()
    allChecked.value = false
  }

  watch(rows, (now, before) => {
    if (now[0] === before[0]) return // a further page
    if (chosen) compare()
    else clear()
  })

  return {
    may,
    isTicked,
    /** in the order of the list, then those that it does not show */
    ticked,
    allChecked,
    clear,
    toggle(row: Row) {
      if (!may(row)) return
      if (!marked.delete(idOf(row))) marked.set(idOf(row), row)
      compare()
    },
    toggleAll() {
      allChecked.value = !allChecked.value
      for (const row of rows.value) {
        if (allChecked.value && may(row)) marked.set(idOf(row), row)
        else marked.delete(idOf(row))
      }
    },
    /** for `<SelectAll v-bind="bar" :total="…" @change-all="toggleAll">` */
    bar: computed(() => ({
      allChecked: allChecked.value,
      selectNum: ticked.value.length,
      totalAmount: sum(rows.value),
      selectAmount: sum(ticked.value),
    })),
  }
}
