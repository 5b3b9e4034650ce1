import { reactive } from 'vue'
import { leaseApi } from '@/api/leaseApi'
import { linkedCompany } from '@/blocks/useCompanyFilter'
import { useLoad } from '@/blocks/useLoad'
import type { Company } from '@/components/selectCompany/company'
import { usePage } from '@/shell/page'

/**
 * The question that a report asks, with the names of what was chosen. `ask` loads all that the page shows: at first, with
 * every change, and when the page is pulled down. It begins with the company that was chosen where the user came from;
 * where none was, and with `companies`, with the first of so many.
 */
export function useReport<Query extends object>(start: Query, ask: (query: Query) => unknown, companies?: number) {
  const linked = linkedCompany()
  const query = reactive({ ...start, ...linked }) as Query
  let asked = false
  function reload(changes: object = {}) {
    asked = true
    Object.assign(query, changes)
    return ask({ ...query })
  }
  usePage().on('pullDown', () => reload())
  if (!companies || linked.fkCompanyId) void reload()
  else
    void useLoad<Company[]>(
      () => leaseApi.listFiliale({ type: 1, pageNo: 1, pageSize: companies }),
      [],
      ([first]) => {
        // whoever has chosen something meanwhile keeps it
        if (!asked) void reload(first && { fkCompanyId: first.id, fkCompanyName: first.name })
      },
    ).reload()
  return { query, reload }
}
