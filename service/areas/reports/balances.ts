import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { monthEnd } from '../../../src/records/term'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { inUse, isGiven } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { accountsIn, balance, neverCompared } from '../../model/balance'
import { ownCompanies } from '../../model/companies'
import type { Meaning } from '../../model/meaning'
import { seesMoney } from '../../model/people'
import { monthsOfYear } from '../../model/period'
import type { Account } from '../../model/stored'
import { earningsFor, flowTotals, yearOf } from './ledger'
import { loansAndDeposits, owedOn, type Owing } from './owed'

/** The name of an account, marked if it was never compared with its bank: then the books know only its payments. */
const accountLabel = (w: World, account: Account): string =>
  neverCompared(w, account) ? `${account.name}（未对账，只含已记流水）` : account.name

/** A company's balances, loans and deposits at the end of a day; for a single account only its balance. */
function financialPosition(w: World, owings: readonly Owing[], company: Doc, day: string, accountId?: string) {
  const held = accountsIn(w, company.id, day)
    .filter(({ id }) => !accountId || id === accountId)
    .map((account) => ({ account, amount: balance(w, account, day) }))
    .filter(({ account, amount }) => inUse(account) || amount)
    .map(({ account, amount }) => ({ id: account.id, name: accountLabel(w, account), amount }))
  const own = accountId ? [] : owings.filter(({ companyId }) => companyId === company.id)
  const owed = (is: Meaning, way = 1) =>
    own
      .filter((one) => one.is === is)
      .map((one) => ({ id: one.id, name: one.name, amount: way * owedOn(one, day) }))
      .filter(({ amount }) => amount > 0)
  return { held, borrowed: owed('borrowed'), lent: owed('lent'), kept: owed('deposit'), placed: owed('deposit', -1) }
}
type Position = ReturnType<typeof financialPosition>

const sideTotal = (positions: Position[], side: keyof Position) =>
  sum(positions.flatMap((one) => one[side].map(({ amount }) => amount)))

const hasAnything = (position: Position) =>
  Object.values(position)
    .flat()
    .some(({ amount }) => amount)

/** The totals of companies. Received deposits are debts, paid ones are assets. */
function positionTotals(positions: Position[]) {
  const totalOf = (side: keyof Position) => sideTotal(positions, side)
  const [held, borrowed, lent, kept, placed] = [
    totalOf('held'),
    totalOf('borrowed'),
    totalOf('lent'),
    totalOf('kept'),
    totalOf('placed'),
  ]
  const debt = sum([borrowed, kept])
  return { held, borrowed, lent, kept, placed, debt, net: minus(sum([held, lent, placed]), debt) }
}

const amountRows = (side: Position['held']) =>
  side.map(({ id, name, amount }) => ({ id, fkAccountName: name, surplusAmountVal: amount }))

serveTo(seesMoney, leaseBaseApi, {
  /** The companies' balances, debts and claims of today, and each one's profit of the year. */
  getPageStaticFlowByCompany(query, w) {
    const year = groupBy(earningsFor(w, { yearMonth: yearOf(w, query) }), ({ bill }) => bill.companyId)
    const earned = ({ id }: Doc) => flowTotals(year.find(([flow]) => flow!.bill.companyId === id) ?? []).left
    // stopped companies count as long as they hold or owe anything
    const owed = loansAndDeposits(w)
    const all = ownCompanies(w)
      .map((company) => ({ company, position: financialPosition(w, owed, company, w.today), earned: earned(company) }))
      .filter(({ company, position, earned }) => inUse(company) || earned || hasAnything(position))
    const { held, borrowed, lent, kept, placed, net } = positionTotals(all.map(({ position }) => position))
    return {
      inAmountVal: held,
      surplusAmountVal: net,
      creditorAmountVal: lent,
      outAmountVal: borrowed,
      depositAmountVal: kept,
      placedAmountVal: placed,
      retList: all.map(({ company, position, earned }) => ({
        fkCompanyName: company.name,
        surplusAmountVal: earned,
        inFeeTitle: '资金账户',
        inAmountVal: sideTotal([position], 'held'),
        inFeeList: amountRows(position.held),
        outFeeTitle: '借入',
        outAmountVal: sideTotal([position], 'borrowed'),
        outFeeList: amountRows(position.borrowed),
        creditorFeeTitle: '借出',
        creditorAmountVal: sideTotal([position], 'lent'),
        creditorFeeList: amountRows(position.lent),
      })),
    }
  },
  /**
   * The balances, debts and claims at the end of each month so far, from January of the first year on, since the page
   * numbers the months. `account` is a company's id, "-" and perhaps one of its accounts.
   */
  getListFlowGraphByAccount({ account, ...query }, w) {
    const [companyId, accountId] = String(account ?? '').split('-')
    const some = ownCompanies(w).filter(({ id }) => !isGiven(companyId) || id === companyId)
    const year = yearOf(w, query)
    const began = some.some(({ id }) => accountsIn(w, id, `${year}-12`).length)
    const owed = loansAndDeposits(w)
    return monthsOfYear(year)
      .filter((month) => began && month <= w.today.slice(0, 7))
      .map((month) => {
        const end = monthEnd(month)
        const day = end < w.today ? end : w.today
        const { held, debt, net, borrowed, lent, kept, placed } = positionTotals(
          some.map((company) => financialPosition(w, owed, company, day, accountId)),
        )
        return {
          time: `${Number(month.slice(5))}月`,
          cash: held,
          debt,
          netAssets: net,
          inDebt: borrowed,
          outDebt: lent,
          deposits: kept,
          placed,
        }
      })
  },
})
