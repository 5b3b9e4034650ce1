import { billTypes } from '../../../src/records/billPlan'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { cachedForTeam, type World } from '../../kernel/world'
import { billOf } from '../../model/bills'
import { sides } from '../../model/contractBills'
import { fieldHistory } from '../../model/history'
import { paidBackElsewhere } from '../../model/lending'
import { isLoan } from '../../model/loans'
import type { Meaning } from '../../model/meaning'
import type { Payment } from '../../model/stored'
import { moneyChanges } from './earnings'

/** A loan or deposit between a company and somebody, by day; below zero money has left the company. */
export interface Owing {
  id: string
  name: string
  is: Meaning
  companyId: string
  moves: { date: string; amount: number }[]
}

/** When a contract goes to another company, that one owes the deposit from this day on, and the former one until then. */
function splitByCompany(w: World, owing: Owing): Owing[] {
  const { kind, doc } = w.find(owing.id) ?? {}
  if (!doc || !Object.values(sides).some((side) => side.kind === kind)) return [owing]
  const owed = (day: string) => sum(owing.moves.filter(({ date }) => date < day).map(({ amount }) => amount))
  return fieldHistory(doc, 'fkCompanyId').map(({ value, since }, at, companies) => {
    const until = companies[at + 1]?.since ?? '9999'
    const own = owing.moves.filter(({ date }) => date >= since && date < until)
    const [taken, left] = [
      { date: since, amount: owed(since) },
      { date: until, amount: -owed(until) },
    ]
    return { ...owing, companyId: value, moves: [taken, ...own, left] }
  })
}

/** Whether a payment can be a loan or a deposit. Most are for rents and fees of contracts, which are neither. */
const mayBeOwed =
  (w: World) =>
  ({ billId }: Payment) => {
    const { type } = w.get('RentAgreementBill', billId) ?? w.get('RentContractBill', billId) ?? {}
    return !type || type === billTypes.deposit || type === billTypes.settlement
  }

/**
 * All loans and deposits. They belong to the company that agreed on them, whatever account was used. Loans with a
 * record of their own are separate, with all their repayments; all else is grouped by person. The result is cached for
 * all users, since it contains no wages or dividends, which some may not see.
 */
export const loansAndDeposits = cachedForTeam((w): readonly Owing[] => {
  const paidBack = new Map(
    groupBy(paidBackElsewhere(w), ({ payment }) => payment).map((some) => [some[0]!.payment, some]),
  )
  const parts = moneyChanges(w, {}, mayBeOwed(w)).flatMap(({ flow, parts }) =>
    parts
      .filter(({ is }) => is === 'deposit' || is === 'borrowed' || is === 'lent')
      .flatMap(({ is, amount }) => {
        const { companyId, masterId, person } = billOf(w, flow.bill.doc.id)
        const id = is === 'deposit' || isLoan(flow.bill) ? masterId || person.id : person.id
        const loans = (paidBack.get(flow.payment.id) ?? []).map(({ lendId, amount: part }) => ({
          id: lendId ?? person.id,
          amount: amount < 0 ? -part : part,
        }))
        const rest = { id, amount: minus(amount, sum(loans.map((loan) => loan.amount))) }
        return [...loans, rest].map((one) => ({ ...one, name: person.name, is, companyId, date: flow.date }))
      }),
  )
  const all = groupBy(parts, ({ is, companyId, id }) => `${is} ${companyId} ${id}`).map((moves) => ({
    ...moves[0]!,
    // on the same day a loan comes before it is paid back
    moves: moves.sort(
      (a, b) => a.date.localeCompare(b.date) || (a.is === 'lent' ? a.amount - b.amount : b.amount - a.amount),
    ),
  }))
  return all.flatMap((owing) => splitByCompany(w, owing))
})

/** The debt at the end of a day. If more was repaid than ever came, the rest was owed before the books began. */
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
