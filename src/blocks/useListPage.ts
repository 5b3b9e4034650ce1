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
  const paged = usePagedList<Row, Query>(...settings)
  let known = sent
  /** What is asked anew knows of all that was saved before. */
  const anew =
    <A extends unknown[]>(ask: (...args: A) => Promise<void>) =>
    (...args: A) => {
      known = sent
      return ask(...args)
    }
  const list = { ...paged, reload: anew(paged.reload), refresh: anew(paged.refresh), update: anew(paged.update) }
  offer({ initData: () => list.update() })
  on('show', () => known !== sent && list.update())
  on('pullDown', () => list.reload())
  on('bottom', () => list.more())
  void list.reload()
  return list
}
