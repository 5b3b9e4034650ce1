import { usePage } from '@/shell/page'
import { useNewDay } from './useNewDay'
import { useNewSaves } from './useNewSaves'
import { usePagedList, type PagedList } from './usePagedList'

/**
 * The list of a page. It loads at once and further rows at the bottom, and reloads when pulled down, when a page above
 * asks for it, or when the page is shown again after something was saved or on another day.
 */
export function useListPage<Row, Query extends object = Record<string, any>>(
  ...settings: Parameters<typeof usePagedList<Row, Query>>
): PagedList<Row, Query> {
  const { offer, on } = usePage()
  const paged = usePagedList<Row, Query>(...settings)
  useNewDay(() => list.update())
  const noteSaves = useNewSaves(() => list.update())
  const anew =
    <A extends unknown[]>(ask: (...args: A) => Promise<void>) =>
    (...args: A) => {
      noteSaves()
      return ask(...args)
    }
  const list = { ...paged, reload: anew(paged.reload), refresh: anew(paged.refresh), update: anew(paged.update) }
  offer({ initData: () => list.update() })
  on('pullDown', () => list.reload())
  on('bottom', () => list.more())
  void list.reload()
  return list
}
