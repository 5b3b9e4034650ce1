import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { shared } from '../../kernel/world'
import { billOf } from '../../model/bills'
import { isLoan } from '../../model/loans'
import type { Meaning } from '../../model/meaning'
import { events } from './earnings'

/** What somebody has lent to a company, or left with it, by the day; below zero it went the other way. */
export interface Owing {
  id: string
  name: string
  is: Meaning
  companyId: string
  moves: { date: string; amount: number }[]
}

/**
 * All loans and deposits. They are those of the company that agreed on them, on whichever account money has moved. Loans
 * that were entered as such stand alone, all else by the person. Everybody reads the same: wages, which have names that are
 * not for all, are neither.
 */
export const owings = shared((w): readonly Owing[] => {
  const parts = events(w).flatMap(({ flow, parts }) =>
    parts
      .filter(({ is }) => is === 'deposit' || is === 'borrowed' || is === 'lent')
      .map(({ is, amount }) => {
        const { companyId, masterId, person } = billOf(w, flow.bill.doc.id)
        const id = is === 'deposit' || isLoan(flow.bill) ? masterId || person.id : person.id
        return { id, name: person.name, is, companyId, date: flow.date, amount }
      }),
  )
  return groupBy(parts, ({ is, companyId, id }) => `${is} ${companyId} ${id}`).map((moves) => ({
    ...moves[0]!,
    // on the same day a loan comes before it is paid back
    moves: moves.sort(
      (a, b) => a.date.localeCompare(b.date) || (a.is === 'lent' ? a.amount - b.amount : b.amount - a.amount),
    ),
  }))
})

/** What is owed at the end of a day. A loan that was paid back without having come was there when the books began. */
export function owedOn({ is, moves }: Owing, day: string) {
  const way = is === 'lent' ? -1 : 1
  let [now, least, then] = [0, 0, 0]
  for (const { date, amount } of moves) {
    now = sum([now, way * amount])
    if (date <= day) then = now
    if (is !== 'deposit') least = Math.min(least, now)
  }
  return minus(then, least)
}
