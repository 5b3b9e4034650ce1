import { usePage } from '@/shell/page'
import { usePagedList, type PagedList } from './usePagedList'
import { sent } from './useSubmit'

/**
 * A page that is a list: loads at once, reloads when pulled down, when told so, or when it is seen again after
 * something was saved, and goes on at the bottom.
 */
export function useListPage<Row, Query extends object = Record<string, any>>(
  ...settings: Parameters<typeof usePagedList<Row, Query>>
): PagedList<Row, Query> {
  const { offer, on } = usePage()
  const list = usePagedList<Row, Query>(...settings)
  let known = sent
  function refresh() {
    known = sent
    return list.refresh()
  }
  offer({ initData: refresh })
  on('show', () => known !== sent && refresh())
  on('pullDown', () => list.reload())
  on('bottom', () => list.more())
  void list.reload()
  return list
}
