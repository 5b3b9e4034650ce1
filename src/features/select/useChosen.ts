import { computed, shallowRef } from 'vue'
import type { PagedList } from '@/blocks/usePagedList'
import { useTicks } from '@/blocks/useTicks'

/**
 * A choice that begins with what the form has already. Those rows stand first until the list brings them itself: they
 * may come many pages later, or no longer be on offer, and the form must get them back all the same.
 */
export function useChosen<Row extends { id: string }>(
  list: PagedList<Row>,
  chosen: Row[],
  may?: (row: Row) => boolean,
) {
  const before = shallowRef(chosen)
  const rows = computed(() => {
    if (!list.loaded.value) return []
    const loaded = new Set(list.rows.value.map(({ id }) => id))
    return [...before.value.filter(({ id }) => !loaded.has(id)), ...list.rows.value]
  })
  const total = computed(() => Math.max(list.total.value, rows.value.length))
  const ticks = useTicks({ rows }, { chosen, may })

  return {
    list: { ...list, rows, total },
    ticks,
    /** What is ticked stays so; it stands first again once all rows are shown. */
    search(query: object) {
      before.value = Object.values(query).some(Boolean) ? [] : ticks.ticked.value
      void list.reload(query)
    },
  }
}
