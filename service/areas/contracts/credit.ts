/*
 * Shows how far a lease's credit is used up: its full amount, the part already used and the
 * balance. The last two come from `amounts`, so nothing is calculated here.
 */
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { serveTo } from '../../kernel/serve'
import { amounts, billOf } from '../../model/bills'
import { seesDeals } from '../../model/people'

serveTo(seesDeals, newfunctionApi, {
  /** A settlement in the tenant's favour, which their later bills use up. */
  deductionBill({ reqId }, w) {
    const bill = billOf(w, w.need('RentAgreementBill', reqId).id)
    const { raised, open } = amounts(w, bill)
    const { billName, billDate, billMemo } = bill.doc
    return {
      billName,
      billDate,
      billMemo,
      deductionAmountAll: bill.real,
      deductionAmountUse: raised,
      deductionAmountBalance: open,
    }
  },
})
