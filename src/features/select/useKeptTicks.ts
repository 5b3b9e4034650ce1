import { computed, shallowRef } from 'vue'
import type { PagedList } from '@/blocks/usePagedList'
import { useTicks } from '@/blocks/useTicks'

/**
 * Ticks that begin with the form's rows. Those come first until the list has loaded them: they may be many pages later,
 * or not on offer any more, and must not get lost.
 */
export function useKeptTicks<Row extends { id: string }>(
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
    /** Searches, and keeps the ticks. Ticked rows come first again once all rows are shown. */
    search(query: object) {
      before.value = Object.values(query).some(Boolean) ? [] : ticks.ticked.value
      void list.reload(query)
    },
  }
}
