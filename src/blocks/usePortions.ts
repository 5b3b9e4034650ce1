import { computed, ref } from 'vue'
import { usePage } from '@/shell/page'
import type { ShownList } from './usePagedList'

const first = 30

/**
 * A bill a day makes hundreds of cards. The page shows some, and twice as many whenever its bottom is reached: who
 * looks for a late one is there soon.
 */
export function usePortions<Row>(all: () => readonly Row[]) {
  const count = ref(first)
  usePage().on('bottom', () => {
    // the next rows of a list may only be on their way: the page says that it has come to its end no second time
    if (count.value <= all().length) count.value *= 2
  })
  return {
    shown: computed(() => all().slice(0, count.value)),
    complete: computed(() => count.value >= all().length),
    /** for other rows than before */
    restart: () => (count.value = first),
  }
}

/** A list whose rows come all at once. Fetched anew, it shows as many as before, so that the user keeps their place. */
export function useShownPortions<Row>(list: ShownList<Row>): ShownList<Row> {
  const { shown, complete } = usePortions(() => list.rows.value)
  return { ...list, rows: shown, noMore: computed(() => list.noMore.value && complete.value) }
}

/** The same for rows in groups, of which the last one seen may go on. */
export function useGroupPortions<Group, Row>(
  groups: () => readonly Group[],
  rowsOf: (group: Group) => readonly Row[] | null | undefined,
) {
  const { shown, ...portions } = usePortions(() => groups().flatMap((group) => rowsOf(group) ?? []))
  const parts = computed(() => {
    let left = shown.value.length
    return groups().flatMap((group) => {
      const all = rowsOf(group) ?? []
      const rows = all.slice(0, left)
      left -= rows.length
      return all.length && !rows.length ? [] : [{ group, rows }]
    })
  })
  return { ...portions, shown: parts }
}
