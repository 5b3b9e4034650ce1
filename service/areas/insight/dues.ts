/*
 * Sums up open bills for money to receive and money to pay. A request runs `dueTotals` once for
 * each direction, which takes the amount, the number of bills and the number of overdue ones from
 * the same list, so the three figures fit together.
 */
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { DueSummary } from '../../../src/records/due'
import { showAmount, sum } from '../../../src/utils/money'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { boardDues, isOverdue } from '../../model/dues'
import { handlesBills } from '../../model/people'

/** The open amount in one direction as text, with the number of bills and of overdue ones. */
function dueTotals(w: World, direction: 1 | 2, timeFlag: number) {
  const bills = boardDues(w, direction, timeFlag)
  // Overdue bills are part of `all` too: ten bills of which three are late give 10 and 3.
  return {
    amount: showAmount(sum(bills.map((bill) => bill.open))),
    all: bills.length,
    late: bills.filter((bill) => isOverdue(w, bill)).length,
  }
}

serveTo(handlesBills, newfunctionApi, {
  getListStaticAgreementBillData({ type }, w): DueSummary {
    // A missing, zero or non-numeric `type` gives 1, since 0 and NaN are both falsy; '2' gives 5.
    const timeFlag = Number(type) ? 5 : 1
    const receive = dueTotals(w, 1, timeFlag)
    const pay = dueTotals(w, 2, timeFlag)
    return {
      amountShoundIn: receive.amount,
      shoundInAllNum: receive.all,
      shoundInNotNum: receive.late,
      shoundInMemo:
        '截止本月应收包括未逾期和已逾期的账单。从计划收款日期起（合约锁定更晚的，从锁定日期起；续租或换房的押金，最早从合约开始日期起），超过合约约定的逾期判断天数仍未收款的，为逾期。',
      amountShoundOut: pay.amount,
      shoundOutAllNum: pay.all,
      shoundOutNotNum: pay.late,
      shoundOutMemo:
        '截止本月应付包括未逾期和已逾期的账单。过了计划付款日期（合约锁定更晚的，为锁定日期）仍未付款的，为逾期。',
    }
  },
})
