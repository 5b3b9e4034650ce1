import { computed, ref } from 'vue'
import { telOf } from '@/utils/tel'
import { useListPage } from './useListPage'
import type { Load } from './usePagedList'

/**
 * A short list that is loaded as a whole. `keyword` filters its rows by the text in these fields while the user types.
 */
export function useLocalList<Row extends object>(load: Load<Row>, query: object, fields: (keyof Row)[]) {
  const list = useListPage<Row>(load, query)
  const keyword = ref('')
  const rows = computed(() => {
    const typed = keyword.value.trim().toLowerCase()
    const texts = [typed, telOf(typed)]
    return list.rows.value.filter((row) =>
      fields.some((field) => {
        const stored = String(row[field] ?? '').toLowerCase()
        return texts.some((text) => stored.includes(text))
      }),
    )
  })
  return { keyword, list: { ...list, rows } }
}
