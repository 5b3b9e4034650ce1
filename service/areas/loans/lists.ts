import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { loanStates } from '../../../src/records/loan'
import { monthEnd } from '../../../src/records/term'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { page, show } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { amounts, billFilter, bills, type Bill } from '../../model/bills'
import { companyName } from '../../model/companies'
import { approvalStates } from '../../model/documents'
import { earlierNames } from '../../model/earlierNames'
import { loanBillKind, loanKind, loans, principalFields, seesLoans, fieldTotal } from './loan'

type Body = Record<string, any>

/** Groups loans by company, counterpart and direction. */
const groupByCounterpart = (rows: Doc[]) =>
  groupBy(rows, ({ fkCompanyId, objPersonId, type }) => `${fkCompanyId} ${objPersonId} ${type}`)

/** The bills for repaying borrowed (1) or lent (2) money. */
export const repaymentBills = (w: World, type: 1 | 2, query: Body) =>
  bills(w, query, [loanBillKind]).filter(({ doc }) => (type === 1 ? [2, 5] : [4]).includes(doc.type))

/** The open repayments up to the end of this month, from which all figures and lists of dues are made. */
function openRepayments(w: World, type: 1 | 2, query: Body) {
  const endTime = monthEnd(w.today)
  const { fkCompanyId, objPersonId, name } = query
  return repaymentBills(w, type, { fkCompanyId, objPersonId, name, startTime: '1900-01-01', endTime })
    .map((bill) => ({ ...bill, open: amounts(w, bill).open }))
    .filter(({ open }) => open > 0)
}
const loanTypeOf = ({ billType }: Body) => (Number(billType) === 4 ? 2 : 1)

/** A page of bills, each with the open principal of its loan. */
export const listLoanBills = (w: World, query: Body, found: Pick<Bill, 'doc'>[]) =>
  page(found, query, ({ doc }) => ({ ...show(loanBillKind, doc, w), ...principalFields(w, doc.lendId) }))

serveTo(seesLoans, leaseBaseApi, {
  getRentLendBillStatic({ fkCompanyId }, w) {
    const [out, into] = [openRepayments(w, 1, { fkCompanyId }), openRepayments(w, 2, { fkCompanyId })]
    const amount = (rows: typeof out) => sum(rows.map(({ open }) => open))
    return [{ outAmountVal: amount(out), outNumVal: out.length, inAmountVal: amount(into), inNumVal: into.length }]
  },
  getPageListRentLend: (query, w) => page(loans(w, query), query),
  getChooseListRentLendObj: earlierNames(loanKind, 'objPersonId', 'objPersonName'),
  /** All loans with somebody, borrowed and lent, except drafts. */
  getLendBillByObj: ({ type: _, status: __, ...query }, w) =>
    page(
      loans(w, query).filter(({ status }) => status !== loanStates.draft),
      query,
    ),
  getPageListRentLendStics({ pageNo, pageSize }, w) {
    const running = loans(w, { status: loanStates.locked })
    const rows = groupBy(running, ({ fkCompanyId, objPersonId }) => `${fkCompanyId} ${objPersonId}`).map((some) => {
      const open = (side: number) =>
        fieldTotal(
          some.filter(({ type }) => type === side),
          'totalAmountUn',
        )
      const { fkCompanyId, fkCompanyName, objPersonId, objPersonName } = some[0]!
      const [outTotal, inTotal] = [open(1), open(2)]
      return {
        fkCompanyId,
        fkCompanyName,
        objPersonId,
        objPersonName,
        outTotal,
        inTotal,
        surTotal: minus(inTotal, outTotal),
      }
    })
    return page(rows, { pageNo, pageSize })
  },
  getPageListRentLendBill: when({ queryType: 40 }, (query, w) =>
    listLoanBills(w, query, openRepayments(w, loanTypeOf(query), query)),
  ),
})

serveTo(seesLoans, leaseBaseApi, {
  /** Bills that were returned for correction. Refused early repayments aren't corrected, but requested again. */
  getPageListRentLendBill: when({ queryType: 71 }, (query, w) => {
    const wanted = billFilter(w, query)
    const rejected = bills(w, {}, [loanBillKind]).filter(
      (bill) => bill.doc.status === approvalStates.rejected && wanted(bill),
    )
    return listLoanBills(w, query, rejected.reverse())
  }),
})
serveTo(seesLoans, newfunctionApi, {
  getPageListRentLendBill(query, w) {
    const type = loanTypeOf(query)
    const rows = groupBy(openRepayments(w, type, query), ({ companyId, person }) => `${companyId} ${person.id}`).map(
      (some) => ({
        personId: some[0]!.person.id,
        personName: some[0]!.person.name,
        companyId: some[0]!.companyId,
        companyName: companyName(w, some[0]!.companyId),
        type,
        amount: sum(some.map(({ open }) => open)),
      }),
    )
    return page(rows, query)
  },
})
serveTo(seesLoans, workOvertimeApi, {
  getLendListByObj: (query, w) =>
    page(groupByCounterpart(loans(w, query)), query, (some) => ({
      companyName: some[0]!.fkCompanyName,
      companyId: some[0]!.fkCompanyId,
      name: some[0]!.objPersonName,
      objPersonId: some[0]!.objPersonId,
      type: some[0]!.type,
      amount: fieldTotal(some, 'applyAmount'),
      num: some.length,
    })),
})
