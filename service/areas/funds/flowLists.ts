/*
 * Answers the lists of payments on other bills, decorations, lending and wages. The queryType
 * picks the stages; payments at those stages are joined with their bills, filtered, dated, sorted
 * and handed to page. A payment at a stage outside the table, such as returned, is in none of the
 * lists. otherBills.ts answers the same request for the codes 20, 21 and 30, so the codes here
 * must stay different from those.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { page } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { billFilter, billOfPayment, hidesPerson, vouchersOf } from '../../model/bills'
import { workRow } from '../../model/desks'
import type { Stage } from '../../model/payments'
import { paymentWork } from '../../model/pending'
import { may, seesMoney } from '../../model/people'

/** Not yet moved, moved, and reviewed. */
const stagesByList: Record<string, Stage[]> = { 41: ['audit', 'book'], 42: ['review'], 43: ['done'] }

/** The payments on bills of one kind, newest first, with their total. */
const listFlows = (kind: string) =>
  when({ queryType: Object.keys(stagesByList) }, (query, w: World) => {
    const wanted = billFilter(w, query)
    const found = w
      .all(kind)
      .flatMap(({ id }) => w.by('Payment', 'billId', id))
      .filter(({ stage }) => stagesByList[query.queryType]!.includes(stage))
      .map((payment) => ({ payment, bill: billOfPayment(w, payment) }))
      .filter(({ bill }) => wanted(bill) && !hidesPerson(bill))
      .map(({ payment, bill }) => ({ payment, bill, date: payment.cashDate || payment.payDate || bill.due }))
      .sort((a, b) => `${b.date} ${b.payment.id}`.localeCompare(`${a.date} ${a.payment.id}`))
    // page gets the whole list, so that the total can cover payments beyond the page shown.
    return page(
      found,
      query,
      ({ payment, bill, date }) => {
        const { picPaths, memo } = vouchersOf(w, payment)
        const row = workRow(w, paymentWork(w, payment, bill))
        // An empty memo on the voucher falls back to the memo of the bill.
        return { ...row, flowTime: date, picPaths, memo: memo || bill.doc.billMemo }
      },
      ({ payment, bill }) => ({ amount: payment.payAmount, direction: bill.direction }),
    )
  })

serveTo(seesMoney, leaseBaseApi, {
  getPageListRentOtherFlow: listFlows('RentOtherBill'),
  getPageListRentNovationFlow: listFlows('RentNovationBill'),
  getPageListRentLendFlow: listFlows('RentLendBill'),
})
// Wage payments are also open to users with 发工资 who may not see the three lists above.
serveTo((w) => seesMoney(w) || may(w, '发工资'), leaseBaseApi, {
  getPageListRentWageFlow: listFlows('RentWageBillEmp'),
})
