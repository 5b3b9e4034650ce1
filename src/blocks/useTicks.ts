import { computed, ref, shallowReactive, toRaw, watch, type Ref } from 'vue'
import type { DecisionRow } from '@/records/decision'
import { calcCommonAmount } from '@/utils/common'

interface Ticks<Row> {
  /** the field with the id of a row */
  key?: keyof Row & string
  /** whether a row may be ticked, by default all */
  may?: (row: Row) => boolean
  /** the field for the totals */
  amount?: keyof Row & string
  /** the field for the total of ticked rows, if only a part of `amount` may be approved */
  agreed?: keyof Row & string
  /** 全选 is on whenever all rows are ticked. Otherwise only a tap changes it. */
  follow?: boolean
  /** The rows chosen before, on a selection page. There ticks stay even if a search hides their rows. */
  chosen?: readonly Row[]
}

interface List<Row> {
  rows: Readonly<Ref<readonly Row[]>>
  /** changes when the rows are replaced; by default at every change of the rows */
  begun?: Readonly<Ref<unknown>>
  /** total of all rows, and the income in it, if the service sends them */
  amount?: Readonly<Ref<number | undefined>>
  income?: Readonly<Ref<number | undefined>>
}

/** The ticked rows of a list. 全选 ticks the loaded ones. */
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
  /** by id; rows of a stored choice are undefined until they are loaded */
  const marked = shallowReactive(new Map<string, Row | undefined>(chosen?.map((row) => [idOf(row), row])))
  const allChecked = ref(false)
  const isTicked = (row: Row) => marked.has(idOf(row))
  const ticked = computed(() => {
    const left = new Map(marked)
    // a plain copy, since reading a reactive map for a thousand rows is slow
    const loaded = rows.value.filter((row) => left.delete(idOf(row)))
    return [...loaded, ...[...left.values()].filter((row) => row !== undefined)]
  })
  const sum = (some: readonly Row[], field = amount) => (field ? calcCommonAmount(some as readonly object[], field) : 0)
  const comesIn = (row: Row) => Number((row as { direction?: unknown }).direction) === 1

  /**
   * Replaces ticked rows by their reloaded versions. Ticks end if a row is gone or has been changed by others, so that
   * the user looks at it again.
   */
  function renew() {
    const loaded = new Map(rows.value.map((row) => [idOf(row), row as Row & DecisionRow]))
    for (const [id, before] of [...marked] as [string, (Row & DecisionRow) | undefined][]) {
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
    /** in the list's order, followed by those that the list doesn't show */
    ticked,
    /** ids of all ticked rows, including those that aren't loaded */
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
