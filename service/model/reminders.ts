import { addDays } from '../../src/records/term'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { amounts, billOf } from './bills'

/**
 * The bills of a contract or loan for which a reminder is due: open ones that begin within the agreed number of days, or
 * whose planned day has come before that, each once. Missed reminders follow later, up to a month.
 */
export function billsToRemind(
  w: World,
  { callConfigType, callConfigValDay, createTime }: Doc,
  bills: readonly Doc[],
): Doc[] {
  if (Number(callConfigType) !== 1) return []
  const [first, last] = [addDays(w.today, -31), addDays(w.today, Number(callConfigValDay) || 0)]
  return bills
    .filter(({ billDate }) => billDate >= first && billDate >= createTime.slice(0, 10))
    .filter(({ billDate, payDateCreate }) => billDate <= last || payDateCreate <= w.today)
    .filter(({ id, reminded }) => !reminded && amounts(w, billOf(w, id)).open > 0)
}
