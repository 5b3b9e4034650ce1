import type { Answer } from '@/api/endpoints'
import { usePage } from '@/shell/page'
import { parseRecord } from '@/utils/parse'
import { useLoad } from './useLoad'

/** The record of a detail page. Until the service has answered, it is the one from the page's query. */
export function useDetailRecord<T extends object>(
  load: (query: { reqId: string }) => Promise<Answer<T>>,
  arrived: (record: T) => void = () => {},
) {
  const { query, offer } = usePage()
  const stored = useLoad<T | undefined>(
    () => load({ reqId: query.id! }),
    parseRecord<T>(query.str),
    (record) => record && arrived(record),
  )
  const reload = async () => query.id && stored.reload()
  offer({ initData: reload })
  void reload()
  return stored
}
