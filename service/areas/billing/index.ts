import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { given, page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { timeline } from '../../model/approvals'
import { amounts, billOf } from '../../model/bills'
import { creditFor } from '../../model/contracts'
import { cancel, raise } from '../../model/payments'

import './queues'

export { chargeOverdue as daily } from './overdue'

const methods: Record<string, string> = { 0: '扫码', 1: '转账' }

/** A payment as the registers of a bill show it. */
function record(w: World, payment: Doc) {
  const { levels, level, stage } = payment
  return {
    ...payment,
    // the words "全部" and "部分" follow the money
    payStatus: payment.closes ? 2 : 1,
    img: payment.picPaths,
    payMethodDesc: methods[payment.payMethod] ?? '',
    finalAuditFlag: stage === 'done' ? 1 : 0,
    cancelTag: payment.cashDate ? 1 : 0,
    dedBillTag: 0,
    auditList: timeline(w, 'paymentId', payment.id, ['done', 'returned'].includes(stage) ? undefined : levels[level]),
  }
}

/** What a payment took from an earlier settlement is shown as a second row. */
const deduction = (row: ReturnType<typeof record> & Doc) => ({
  ...row,
  id: `${row.id}-1`,
  dedBillTag: 1,
  payAmount: row.deductionAmount,
  planAmount: 0,
  commission: 0,
  auditList: [],
})

serve(leaseApi, {
  listAccountRentPay(query, w) {
    const rows = w
      .by('Payment', 'billId', query.fkAgreementBillId)
      .filter(({ stage }) => stage !== 'returned')
      .map((payment) => record(w, payment) as ReturnType<typeof record> & Doc)
      .reverse()
    return page(
      rows.flatMap((row) => [...(row.planAmount ? [row] : []), ...(row.deductionAmount ? [deduction(row)] : [])]),
      query,
    )
  },
  saveRentAgreementBillPayNew(form, w) {
    const { payDate, payMethod, img, memo, planAmount, commission, deductionAmount } = form
    if (!payDate) refuse('请选择收款日期')
    // whoever registers money must know what others have registered meanwhile, or the same money counts twice
    const { open } = amounts(w, billOf(w, form.fkAgreementBillId))
    if (given(form.totalAmountSurplus) && Number(form.totalAmountSurplus) !== open)
      refuse('该账单刚有新的登记，请核对后重试')
    // only the tenant's own settlement pays their bills, whatever the form names
    const { deductionBillId } = creditFor(w, w.need('RentAgreement', billOf(w, form.fkAgreementBillId).masterId))
    const money = { planAmount, commission, deductionAmount, deductionBillId }
    raise(w, form.fkAgreementBillId, { payDate, payMethod, picPaths: img, memo, ...money })
  },
})

serve(newfunctionApi, {
  /** The tenant need not pay it. */
  editRentAgreementBill({ id }, w) {
    const bill = billOf(w, id)
    if (amounts(w, bill).raised) refuse('该账单已发起收款，不能免收')
    w.put(bill.kind, bill.doc.id, { waived: true })
  },
  agreementBillPayCancel: ({ reqId }, w) => cancel(w, reqId),
})
