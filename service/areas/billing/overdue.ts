/*
 * Brings the late charges of locked leases up to today. Each bill that is still open after its
 * days of grace gets one charge, a bill of type 7 that points back to it through `lateBillId`.
 * Later runs find that charge and set its amount anew, so a second run on the same day doesn't add
 * to it.
 */
import { billNames } from '../../../src/records/billPlan'
import { contractStates } from '../../../src/records/contract'
import { addDays } from '../../../src/records/term'
import { getDiffDays } from '../../../src/utils/common'
import { decimal, round } from '../../../src/utils/money'
import type { World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { billsOf } from '../../model/contracts'

/** What a lease asks for every day that a bill is late. The charge grows until money is registered on it. */
export function chargeOverdue(w: World) {
  const leases = w
    .by('RentAgreement', 'status', contractStates.locked)
    .filter(({ delayAmount }) => decimal(delayAmount).gt(0))
  for (const { id, delayAmount, configDelayDay } of leases) {
    const bills = billsOf(w, 'lease', id)
    for (const late of bills.filter(({ type }) => type !== 4 && type !== 7)) {
      // The first charged day follows the days of grace: due on 2025-03-01 with 3 days, it is
      // 2025-03-05. On 2025-03-07 that makes 3 days, counting both ends, so 10 a day gives 30.
      const from = addDays(late.payDateCreate, decimal(configDelayDay).toNumber() + 1)
      if (from > w.today || amounts(w, billOf(w, late.id)).open <= 0) continue
      const days = getDiffDays(from, w.today)! + 1
      const amount = round(decimal(delayAmount).times(days).toFixed())
      // Built from the late bill's memo and not the charge's, so the text doesn't grow with each
      // run.
      const change = { totalAmountAble: amount, totalAmountReal: amount, billMemo: `${late.billMemo} 逾期${days}天` }
      const charge = bills.find(({ lateBillId }) => lateBillId === late.id)
      if (!charge)
        w.add('RentAgreementBill', {
          contractId: id,
          lateBillId: late.id,
          type: 7,
          billName: billNames[7],
          periodNum: late.periodNum,
          billDate: from,
          payDateCreate: from,
          ...change,
        })
      else if (!charge.waived && !amounts(w, billOf(w, charge.id)).raised) w.put('RentAgreementBill', charge.id, change)
    }
  }
}
