import { reactive } from 'vue'
import { usePage } from '@/shell/page'
import { linkedCompany } from './useCompanyFilter'
import { useFirstCompany } from './useFirstCompany'

/**
 * The question that a report asks, with the names of what was chosen. `ask` loads all that the page shows: at first, with
 * every change, and when the page is pulled down. It begins with the company that was chosen where the user came from;
 * where none was, and with `companies`, with the first of so many.
 */
export function useReport<Query extends object>(start: Query, ask: (query: Query) => unknown, companies?: number) {
  const linked = linkedCompany()
  const query = reactive({ ...start, ...linked }) as Query
  let changed = false
  const again = () => ask({ ...query })
  function reload(changes: object = {}) {
    changed = true
    Object.assign(query, changes)
    return again()
  }
  usePage().on('pullDown', again)
  if (!companies || linked.fkCompanyId) void again()
  else
    void useFirstCompany((first) => {
      if (changed) return // whoever has chosen something meanwhile keeps it
      if (first) Object.assign(query, { fkCompanyId: first.id, fkCompanyName: first.name })
      void again()
    }, companies)
  return { query, reload }
}
