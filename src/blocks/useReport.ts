import { reactive } from 'vue'
import { usePage } from '@/shell/page'
import { linkedCompany } from './useCompanyFilter'
import { useFirstCompany } from './useFirstCompany'
import { useNewDay } from './useNewDay'
import { useNewSaves } from './useNewSaves'

/**
 * The query of a report, with the names of the chosen records. `ask` loads all data of the page: at first, after every
 * change, when the page is pulled down, on a new day, and when it is shown again after something was saved. The query
 * begins with the company that was chosen on the page below. Without one, and if `companies` is given, it begins with
 * the team's first company; `companies` is the page size for loading them.
 */
export function useReport<Query extends object>(start: Query, ask: (query: Query) => unknown, companies?: number) {
  const linked = linkedCompany()
  const query = reactive({ ...start, ...linked }) as Query
  let changed = false
  const noteSaves = useNewSaves(again)
  function again() {
    noteSaves()
    return ask({ ...query })
  }
  function reload(changes: object = {}) {
    changed = true
    Object.assign(query, changes)
    return again()
  }
  usePage().on('pullDown', again)
  useNewDay(again)
  if (!companies || linked.fkCompanyId) void again()
  else
    void useFirstCompany((first) => {
      if (changed) return // the user has chosen something meanwhile
      if (first) Object.assign(query, { fkCompanyId: first.id, fkCompanyName: first.name })
      void again()
    }, companies)
  return { query, reload }
}
