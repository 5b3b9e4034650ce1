import { computed, ref, shallowReactive, toRaw, watch, type Ref } from 'vue'
import type { Seen } from '@/records/decision'
import { calcCommonAmount } from '@/utils/common'

interface Ticks<Row> {
  /** the field by which rows are known */
  key?: keyof Row & string
  /** rows that may be ticked, where not all may */
  may?: (row: Row) => boolean
  /** the field that is summed up */
  amount?: keyof Row & string
  /** the field that counts of what is ticked, where less than all may be agreed to */
  agreed?: keyof Row & string
  /** 全选 follows the rows: it is on while all of them are ticked. Otherwise only a tap on it changes it. */
  follow?: boolean
  /** The rows chosen before, on a selection page: there what is ticked stays so, even where a search hides it. */
  chosen?: readonly Row[]
}

interface List<Row> {
  rows: Readonly<Ref<readonly Row[]>>
  /** changes when the rows begin anew; without it they do at every change */
  begun?: Readonly<Ref<unknown>>
  /** what all rows come to, and what of it comes in, where the service says so */
  amount?: Readonly<Ref<number | undefined>>
  income?: Readonly<Ref<number | undefined>>
}

/** Ticked rows of a list. 全选 means those that are loaded. */
export function useTicks<Row extends object>(
  { rows, begun = rows, ...whole }: List<Row>,
  {
    key = 'id' as keyof Row & string,
    may = () => true,
    amount,
    agreed = amount,
    chosen,
    follow = Boolean(chosen),
  }: Ticks<Row> = {},
) {
  const idOf = (row: Row) => String(row[key])
  /** by id; a stored choice has rows only where the list brings them */
  const marked = shallowReactive(new Map<string, Row | undefined>(chosen?.map((row) => [idOf(row), row])))
  const allChecked = ref(false)
  const isTicked = (row: Row) => marked.has(idOf(row))
  const ticked = computed(() => {
    const left = new Map(marked)
    // the map itself: asking a reactive one for each of a thousand rows takes time
    const loaded = rows.value.filter((row) => left.delete(idOf(row)))
    return [...loaded, ...[...left.values()].filter((row) => row !== undefined)]
  })
  const sum = (some: readonly Row[], field = amount) => (field ? calcCommonAmount(some as readonly object[], field) : 0)
  const comesIn = (row: Row) => Number((row as { direction?: unknown }).direction) === 1

  /**
   * Rows that are fetched anew take the place of the former ones. What others have dealt with meanwhile is gone, and what
   * they have changed is to be looked at before it is ticked again.
   */
  function renew() {
    const loaded = new Map(rows.value.map((row) => [idOf(row), row as Row & Seen]))
    for (const [id, before] of [...marked] as [string, (Row & Seen) | undefined][]) {
      const now = loaded.get(id)
      if (now && (!before || before.seen === now.seen)) marked.set(id, now)
      else if (now || !lasting) marked.delete(id)
    }
    compare()
  }
  function compare() {
    if (follow) allChecked.value = rows.value.length > 0 && rows.value.every((row) => toRaw(marked).has(idOf(row)))
  }
  function clear() {
    marked.clear()
    allChecked.value = false
  }

  let lasting = Boolean(chosen)
  watch(begun, () => lasting || clear())
  watch(rows, renew)

  return {
    may,
    isTicked,
    /** in the order of the list, then those that it does not show */
    ticked,
    /** of all that is ticked, also where its row has not been loaded */
    ids: computed(() => [...marked.keys()]),
    allChecked,
    clear,
    /** Ticks a stored choice, which may come before or after the rows. */
    set(ids: readonly unknown[]) {
      lasting = true
      marked.clear()
      for (const id of ids) marked.set(String(id), undefined)
      renew()
    },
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
      totalAmount: whole.amount?.value ?? sum(rows.value),
      selectAmount: sum(ticked.value, agreed),
      ...(whole.income?.value !== undefined && {
        totalIncome: whole.income.value,
        selectIncome: sum(ticked.value.filter(comesIn), agreed),
      }),
    })),
  }
}
