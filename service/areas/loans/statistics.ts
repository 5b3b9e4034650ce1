import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { methodName } from '../../../src/records/loan'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { serveTo, when } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { amounts } from '../../model/bills'
import { loanKind, seesLoans } from './loan'
import { listLoanBills, repaymentBills } from './lists'

/** The bills of this month up to today, for repaying borrowed (1) or lent (2) money. */
const repaymentsThisMonth = (w: World, type: 1 | 2, query: Record<string, any>) =>
  repaymentBills(w, type, { ...query, startTime: `${w.today.slice(0, 7)}-01`, endTime: w.today }).map((bill) => ({
    ...bill,
    method: Number(w.need(loanKind, bill.masterId).repayMethod),
    paid: amounts(w, bill).paid,
  }))
type MonthRepayments = ReturnType<typeof repaymentsThisMonth>

/** The principal and the due, paid and open totals, in fields that begin with `name`. */
function totalFields(name: string, bills: MonthRepayments) {
  const all = sum(bills.map(({ real }) => real))
  const paid = sum(bills.map((bill) => bill.paid))
  return {
    [`${name}Plan`]: sum(bills.map(({ doc }) => doc.planAmount)),
    [`${name}Total`]: all,
    [`${name}Ok`]: paid,
    [`${name}Un`]: minus(all, paid),
  }
}

/**
 * The totals of a repayment method. Its id includes the direction: the query for its bills has nothing else, and some
 * people lend and borrow.
 */
const methodRow = (type: 1 | 2) => (bills: MonthRepayments) => {
  const { amountUn: mountUn, ...amounts } = totalFields('amount', bills)
  const { method } = bills[0]!
  return { repayMethodId: `${type}-${method}`, repayMethodName: methodName(method), ...amounts, mountUn }
}

serveTo(seesLoans, leaseBaseApi, {
  getRentLendStaticByObjPerson(query, w) {
    const type = Number(query.type) === 2 ? 2 : 1
    const found = repaymentsThisMonth(w, type, { fkCompanyId: query.fkCompanyId })
    return {
      ...totalFields('typeAmount', found),
      dataList: groupBy(found, ({ person }) => person.id).map((bills) => ({
        objPersonId: bills[0]!.person.id,
        objPersonName: bills[0]!.person.name,
        ...totalFields('totalAmount', bills),
        childList: groupBy(bills, ({ method }) => method).map(methodRow(type)),
      })),
    }
  },
  /** the bills behind a line */
  getPageListRentLendBill: when({ queryType: 90 }, ({ repayMethod, ...query }, w) => {
    const { fkCompanyId, objPersonId, name } = query
    const [type, method] = String(repayMethod).split('-').map(Number)
    const found = repaymentsThisMonth(w, type === 2 ? 2 : 1, { fkCompanyId, objPersonId, name }).filter(
      (bill) => bill.method === method,
    )
    return listLoanBills(w, query, found)
  }),
})
