/*
 * Puts the billing area together and serves the actions on a single bill or payment. The imports
 * without names run their modules, which register endpoints while loading, as `collected` and
 * `flows` do; without such an import those endpoints would not be served. Registering a payment
 * passes the checks on date, bill and open amount before it writes, and withdrawing one checks the
 * kind of bill and then the user's role.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { showAmount, sum } from '../../../src/utils/money'
import { page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { billOf } from '../../model/bills'
import { formerLeaseCredit, waiveBill } from '../../model/contracts'
import { noteDecision } from '../../model/decisionNews'
import { cancelPayment, checkOpenAmounts, registerPayment } from '../../model/payments'
import { handlesBills, keepsLoans, seesDeals } from '../../model/people'

import { billRegister, collectableBill } from './register'

import './billAudits'
import './collected'
import './flows'
import './payables'
import './queues'
import './receipts'
import './receivables'
import './sheetDesks'
import './sheetRecords'
import './settlements'
import './sheets'

export { chargeOverdue as daily } from '../../model/lateness'

serveTo(seesDeals, leaseApi, {
  listAccountRentPay: (query, w) =>
    page(billRegister(w, w.need('RentAgreementBill', query.fkAgreementBillId).id), query),
})
serveTo(handlesBills, leaseApi, {
  saveRentAgreementBillPayNew(form, w) {
    const { payDate, payMethod, img, memo, planAmount, commission, deductionAmount } = form
    if (!payDate) refuse('请选择收款日期')
    const bill = collectableBill(w, form.fkAgreementBillId)
    // Hands over the open amount that the form was filled in with, to be compared with the bill's
    // present one.
    checkOpenAmounts(w, [[bill.doc.id, form.totalAmountSurplus]])
    // only the tenant's own settlement can pay their bills, whatever the form sends
    const { deductionBillId } = formerLeaseCredit(w, w.need('RentAgreement', bill.masterId))
    const money = { planAmount, commission, deductionAmount, deductionBillId }
    registerPayment(w, bill.doc.id, { payDate, payMethod, picPaths: img, memo, ...money })
  },
})

serveTo(handlesBills, newfunctionApi, {
  editRentAgreementBill: ({ id, totalAmountSurplus }, w) => waiveBill(w, 'lease', id, totalAmountSurplus),
})
serveTo((w) => handlesBills(w) || keepsLoans(w), newfunctionApi, {
  /**
   * Withdraws a collection, and perhaps the bill of an ended loan with it. All other payments are withdrawn with the
   * document that approved them.
   */
  agreementBillPayCancel({ reqId }, w) {
    const { id: paymentId, billId, planAmount, deductionAmount } = w.need('Payment', reqId)
    const { kind, direction } = billOf(w, billId)
    const lent = kind === 'RentLendBill'
    if (kind !== 'RentAgreementBill' && !(lent && direction === 1)) refuse('该记录不能单独撤回')
    // The endpoint admits both roles, so the bill's kind decides here which one is needed:
    // handling bills alone isn't enough to withdraw a loan's collection.
    if (!(lent ? keepsLoans : handlesBills)(w)) refuse('您没有操作权限')
    // Planned and deducted money count together: 900 paid and 100 deducted are noted as 1000.
    const memo = `${showAmount(sum([planAmount, deductionAmount]))}元`
    if (!lent) noteDecision(w, { docId: billId, paymentId, status: 4, desk: 'void', did: '撤回收款', memo })
    cancelPayment(w, paymentId)
    // The withdrawal may have removed the bill, so this uses `find`, and the bill's details were
    // read before it.
    return { billGone: !w.find(billId) }
  },
})
