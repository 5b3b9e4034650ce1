import { computed, ref } from 'vue'
import { useListPage } from './useListPage'
import type { Load } from './usePagedList'

/** A short list, fetched in one go: while the user types, `keyword` leaves the rows that have it in one of the fields. */
export function useLocalList<Row extends object>(load: Load<Row>, query: object, fields: (keyof Row)[]) {
  const list = useListPage<Row>(load, query)
  const keyword = ref('')
  const rows = computed(() =>
    list.rows.value.filter((row) => fields.some((field) => String(row[field] ?? '').includes(keyword.value))),
  )
  return { keyword, list: { ...list, rows } }
}
