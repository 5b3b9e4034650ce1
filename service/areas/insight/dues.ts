import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { DueSummary } from '../../../src/records/due'
import { showAmount, sum } from '../../../src/utils/money'
import { serve } from '../../kernel/serve'
import { dues, overdue } from '../../model/dues'

serve(newfunctionApi, {
  getListStaticAgreementBillData({ type }, w): DueSummary {
    const [receive, pay] = ([1, 2] as const).map((direction) => {
      const open = dues(w, direction, Number(type) ? 5 : 1)
      return {
        amount: showAmount(sum(open.map((bill) => bill.open))),
        all: open.length,
        late: open.filter((bill) => overdue(w, bill)).length,
      }
    }) as [Side, Side]
    return {
      amountShoundIn: receive.amount,
      shoundInAllNum: receive.all,
      shoundInNotNum: receive.late,
      shoundInMemo: '应收指：截止本月未逾期 + 已逾期；逾期条件为账单日期已过仍未收款',
      amountShoundOut: pay.amount,
      shoundOutAllNum: pay.all,
      shoundOutNotNum: pay.late,
      shoundOutMemo: '应付指：截止本月未逾期 + 已逾期；逾期条件为账单计划日期未付款',
    }
  },
})
interface Side {
  amount: string
  all: number
  late: number
}
