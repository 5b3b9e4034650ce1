import { computed, ref } from 'vue'
import { usePage } from '@/shell/page'
import type { ShownList } from './usePagedList'

const firstCount = 30

/**
 * Shows a part of many rows, such as hundreds of daily bills, and twice as many whenever the page's bottom is reached.
 * So late rows are found soon.
 */
export function usePortions<Row>(all: () => readonly Row[]) {
  const count = ref(firstCount)
  usePage().on('bottom', () => {
    // further rows may still be loading, and the bottom isn't reported a second time
    if (count.value <= all().length) count.value *= 2
  })
  return {
    shown: computed(() => all().slice(0, count.value)),
    complete: computed(() => count.value >= all().length),
    /** begins again, for other rows */
    restart: () => (count.value = firstCount),
  }
}

/**
 * Like `usePortions`, for a list. After a reload it shows as many rows as before, so that the user keeps their place.
 */
export function useShownPortions<Row>(list: ShownList<Row>): ShownList<Row> {
  const { shown, complete } = usePortions(() => list.rows.value)
  return { ...list, rows: shown, noMore: computed(() => list.noMore.value && complete.value) }
}

/** Like `usePortions`, for rows in groups. The last group may be shown in part. */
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
