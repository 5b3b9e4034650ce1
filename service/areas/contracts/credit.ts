import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { minus } from '../../../src/utils/money'
import { serve } from '../../kernel/serve'
import { billOf } from '../../model/bills'
import { creditOf } from '../../model/payments'

serve(newfunctionApi, {
  /** A settlement in the counterpart's favour, which their later bills use up. */
  deductionBill({ reqId }, w) {
    const { doc, real } = billOf(w, reqId)
    const left = creditOf(w, doc.id)
    const { billName, billDate, billMemo } = doc
    const amounts = { deductionAmountAll: real, deductionAmountUse: minus(real, left), deductionAmountBalance: left }
    return { billName, billDate, billMemo, ...amounts }
  },
})
