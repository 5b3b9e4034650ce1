import { usePage } from '@/shell/page'

interface Item {
  id?: string
  [field: string]: unknown
}

/** Hands over a line for the form below, for the place in its list that it named. It may refuse what it has already. */
export function useGiveItem() {
  const { query, below, give } = usePage()
  return (item: Item, guarded = true) => {
    if (guarded && !below('repeatData', item.id)) return
    give('addData', query.currIndex ? { ...item, index: query.currIndex } : item)
  }
}
