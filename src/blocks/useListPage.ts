import { usePage } from '@/shell/page'
import { usePagedList, type PagedList } from './usePagedList'

/** A page that is a list: loads at once, reloads when pulled down or told so, and goes on at the bottom. */
export function useListPage<Row, Query extends object = Record<string, any>>(
  ...settings: Parameters<typeof usePagedList<Row, Query>>
): PagedList<Row, Query> {
  const { offer, on } = usePage()
  const list = usePagedList<Row, Query>(...settings)
  offer({ initData: () => list.reload() })
  on('pullDown', () => list.reload())
  on('bottom', () => list.more())
  void list.reload()
  return list
}
