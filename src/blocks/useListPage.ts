import { usePage } from '@/shell/page'
import { useNewDay } from './useNewDay'
import { usePagedList, type PagedList } from './usePagedList'
import { sent } from './useSubmit'

/**
 * The list of a page. It loads at once and further rows at the bottom, and reloads when pulled down, when a page above
 * asks for it, or when the page is shown again after something was saved or on another day.
 */
export function useListPage<Row, Query extends object = Record<string, any>>(
  ...settings: Parameters<typeof usePagedList<Row, Query>>
): PagedList<Row, Query> {
  const { offer, on } = usePage()
  const paged = usePagedList<Row, Query>(...settings)
  let known = sent
  /** Notes that a reload includes everything saved so far. */
  const anew =
    <A extends unknown[]>(ask: (...args: A) => Promise<void>) =>
    (...args: A) => {
      known = sent
      return ask(...args)
    }
  const list = { ...paged, reload: anew(paged.reload), refresh: anew(paged.refresh), update: anew(paged.update) }
  offer({ initData: () => list.update() })
  useNewDay(() => list.update())
  on('show', () => known !== sent && list.update())
  on('pullDown', () => list.reload())
  on('bottom', () => list.more())
  void list.reload()
  return list
}
