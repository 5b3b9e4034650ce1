import { computed, ref, watch, type Ref } from 'vue'
import { calcCommonAmount } from '@/utils/common'

interface Ticks<Row> {
  /** rows that may be ticked, where not all may */
  may?: (row: Row) => boolean
  /** the field that is summed up */
  amount?: keyof Row & string
  /** 全选 follows the rows: it is on while all of them are ticked. Otherwise only a tap on it changes it. */
  follow?: boolean
  /** The ids chosen before, on a selection page: there the ticks outlive a reload. */
  chosen?: readonly string[]
}

/** Ticked rows of a list. Only loaded rows count, and 全选 means those. */
export function useTicks<Row extends { id?: string | number | null }>(
  rows: Readonly<Ref<readonly Row[]>>,
  { may = () => true, amount, chosen, follow = Boolean(chosen) }: Ticks<Row> = {},
) {
  const ids = ref(new Set(chosen))
  const allChecked = ref(false)
  const isTicked = (row: Row) => ids.value.has(String(row.id))
  const ticked = computed(() => rows.value.filter(isTicked))
  const sum = (some: readonly Row[]) => (amount ? calcCommonAmount(some as readonly object[], amount) : 0)

  function compare() {
    if (follow) allChecked.value = rows.value.length > 0 && ticked.value.length === rows.value.length
  }
  function clear() {
    ids.value.clear()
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
    /** in the order of the list */
    ticked,
    allChecked,
    clear,
    toggle(row: Row) {
      if (!may(row)) return
      if (!ids.value.delete(String(row.id))) ids.value.add(String(row.id))
      compare()
    },
    toggleAll() {
      const on = !allChecked.value
      clear()
      if (on) ids.value = new Set(rows.value.filter(may).map((row) => String(row.id)))
      allChecked.value = on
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
