import { usePage } from '@/shell/page'

interface Item {
  id?: string
  [field: string]: unknown
}

/**
 * Returns a function that gives a line to the form below, for the index that it named. The form may refuse a line that
 * it already has.
 */
export function useGiveItem() {
  const { query, below, give } = usePage()
  return (item: Item, guarded = true) => {
    if (guarded && !below('repeatData', item.id)) return
    give('addData', query.currIndex ? { ...item, index: query.currIndex } : item)
  }
}
