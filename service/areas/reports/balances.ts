import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { monthEnd } from '../../../src/records/term'
import { minus, sum } from '../../../src/utils/money'
import { given, inUse } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { balance } from '../../model/balance'
import { ownCompanies } from '../../model/companies'
import { owedOn } from '../../model/loans'
import { seesMoney } from '../../model/people'
import { monthsOf } from '../../model/period'
import { balanceOf, earningsFor, yearOf } from './ledger'

const accountsOf = (w: World, fkCompanyId: string) => w.by('RentAccount', 'fkCompanyId', fkCompanyId).filter(inUse)

/** What is still owed on each loan at the end of a day. `type` 1 was taken up, 2 was given. */
const owed = (w: World, fkCompanyId: string, type: 1 | 2, day: string) =>
  w
    .by('RentLend', 'fkCompanyId', fkCompanyId)
    .filter((loan) => loan.type === type)
    .map((loan) => ({ id: loan.id, name: loan.objPersonName as string, amount: owedOn(w, loan, day) }))
    .filter(({ amount }) => amount > 0)

/** What a company holds, owes and is owed at the end of a day; for one account alone there are no loans. */
function position(w: World, company: Doc, day: string, accountId?: string) {
  const held = accountsOf(w, company.id)
    .filter(({ id }) => !accountId || id === accountId)
    .map((account) => ({ id: account.id, name: account.name as string, amount: balance(w, account, day) }))
  const [borrowed, lent] = ([1, 2] as const).map((type) => (accountId ? [] : owed(w, company.id, type, day)))
  return { held, borrowed: borrowed!, lent: lent! }
}
type Position = ReturnType<typeof position>

const total = (positions: Position[], side: keyof Position) =>
  sum(positions.flatMap((one) => one[side].map(({ amount }) => amount)))

const hasAnything = ({ held, borrowed, lent }: Position) => [...held, ...borrowed, ...lent].some(({ amount }) => amount)

function worth(positions: Position[]) {
  const [held, borrowed, lent] = (['held', 'borrowed', 'lent'] as const).map((side) => total(positions, side))
  return { held: held!, borrowed: borrowed!, lent: lent!, net: minus(sum([held, lent]), borrowed) }
}

const rows = (side: Position['held']) =>
  side.map(({ id, name, amount }) => ({ id, fkAccountName: name, surplusAmountVal: amount }))

serveTo(seesMoney, leaseBaseApi, {
  /** What the companies have today, and what each has earned in the year. */
  getPageStaticFlowByCompany(query, w) {
    const year = { yearMonth: yearOf(w, query) }
    const earned = ({ id }: Doc) => balanceOf(earningsFor(w, { ...year, fkCompanyId: id })).left
    // what stopped ones hold and owe is there all the same
    const all = ownCompanies(w)
      .map((company) => ({ company, has: position(w, company, w.today), earned: earned(company) }))
      .filter(({ company, has, earned }) => inUse(company) || earned || hasAnything(has))
    const { held, borrowed, lent, net } = worth(all.map(({ has }) => has))
    return {
      inAmountVal: held,
      surplusAmountVal: net,
      creditorAmountVal: lent,
      outAmountVal: borrowed,
      retList: all.map(({ company, has, earned }) => ({
        fkCompanyName: company.name,
        surplusAmountVal: earned,
        inFeeTitle: '资金账户',
        inAmountVal: total([has], 'held'),
        inFeeList: rows(has.held),
        outFeeTitle: '借入',
        outAmountVal: total([has], 'borrowed'),
        outFeeList: rows(has.borrowed),
        creditorFeeTitle: '借出',
        creditorAmountVal: total([has], 'lent'),
        creditorFeeList: rows(has.lent),
      })),
    }
  },
  /** The same at the end of each month that has come. `account` is a company's id, "-" and perhaps one of its accounts. */
  getListFlowGraphByAccount({ account, ...query }, w) {
    const [companyId, accountId] = String(account ?? '').split('-')
    const some = ownCompanies(w).filter(({ id }) => !given(companyId) || id === companyId)
    const opened = some.flatMap(({ id }) => accountsOf(w, id).map(({ createTime }) => createTime.slice(0, 7))).sort()[0]
    return monthsOf(yearOf(w, query))
      .filter((month) => opened && month >= opened && month <= w.today.slice(0, 7))
      .map((month) => {
        const end = monthEnd(month)
        const day = end < w.today ? end : w.today
        const { held, borrowed, lent, net } = worth(some.map((company) => position(w, company, day, accountId)))
        return {
          time: `${Number(month.slice(5))}月`,
          cash: held,
          debt: borrowed,
          netAssets: net,
          inDebt: borrowed,
          outDebt: lent,
        }
      })
  },
})
