import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { methodName } from '../../../src/records/loan'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { given } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { amounts } from '../../model/bills'
import { lend, seesLoans } from './loan'
import { billPage, paidBack } from './lists'

/** What loans that were taken up (1) or given (2) come to from the first of the month until today, bill by bill. */
const thisMonth = (w: World, type: 1 | 2, query: Record<string, any>) =>
  paidBack(w, type, { ...query, startTime: `${w.today.slice(0, 7)}-01`, endTime: w.today }).map((bill) => ({
    ...bill,
    method: Number(w.need(lend, bill.masterId).repayMethod),
    paid: amounts(w, bill).paid,
  }))
type Counted = ReturnType<typeof thisMonth>

/** Principal, all that is due, paid and open, each under its level's name. */
function figures(name: string, bills: Counted) {
  const all = sum(bills.map(({ real }) => real))
  const paid = sum(bills.map((bill) => bill.paid))
  return {
    [`${name}Plan`]: sum(bills.map(({ doc }) => doc.planAmount)),
    [`${name}Total`]: all,
    [`${name}Ok`]: paid,
    [`${name}Un`]: minus(all, paid),
  }
}

function line(bills: Counted) {
  const { amountUn: mountUn, ...amounts } = figures('amount', bills)
  const { method } = bills[0]!
  return { repayMethodId: method, repayMethodName: methodName(method), ...amounts, mountUn }
}

serveTo(seesLoans, leaseBaseApi, {
  getRentLendStaticByObjPerson({ type, fkCompanyId }, w) {
    const found = thisMonth(w, Number(type) === 2 ? 2 : 1, { fkCompanyId })
    return {
      ...figures('typeAmount', found),
      dataList: groupBy(found, ({ person }) => person.id).map((bills) => ({
        objPersonId: bills[0]!.person.id,
        objPersonName: bills[0]!.person.name,
        ...figures('totalAmount', bills),
        childList: groupBy(bills, ({ method }) => method).map(line),
      })),
    }
  },
  /** the bills behind a line */
  getPageListRentLendBill: when({ queryType: 90 }, ({ repayMethod, ...query }, w) => {
    const { fkCompanyId, objPersonId, name } = query
    const found = ([1, 2] as const)
      .flatMap((type) => thisMonth(w, type, { fkCompanyId, objPersonId, name }))
      .filter(({ method }) => !given(repayMethod) || method === Number(repayMethod))
    return billPage(w, query, found)
  }),
})
