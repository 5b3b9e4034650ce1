/*
 * Declares the work queues for bills, each tying a step and a menu row to a function that finds
 * the waiting rows. Payments are split by `isPeriodic` and `isSettlement`, which exclude each
 * other, so none is listed under both.
 */
import { rowOf } from '../../model/menu'
import { payableSettlements, pendingDocuments, pendingPayments, declareQueue } from '../../model/pending'
import { menu } from './menu'
import { isPeriodic, isSettlement } from './periodic'

declareQueue({
  step: 'review',
  at: rowOf(menu, '收款流水复核'),
  rows: pendingPayments('RentAgreementBill', 'review', isPeriodic),
})

declareQueue({
  step: 'book',
  at: rowOf(menu, '系统流水付款'),
  rows: pendingPayments('RentContractBill', 'book', isPeriodic),
})
declareQueue({
  step: 'review',
  at: rowOf(menu, '系统流水复核'),
  rows: pendingPayments('RentContractBill', 'review', isPeriodic),
})

// Tenants and owners have the same three settlement queues; `who` completes the menu names, as in
// 租客结算审核.
for (const [who, bill] of [
  ['租客', 'RentAgreementBill'],
  ['业主', 'RentContractBill'],
] as const) {
  declareQueue({ step: 'audit', at: rowOf(menu, `${who}结算审核`), rows: pendingDocuments(bill) })
  declareQueue({ step: 'book', at: rowOf(menu, `${who}结算付款`), rows: payableSettlements(bill) })
  declareQueue({
    step: 'review',
    at: rowOf(menu, `${who}结算复核`),
    rows: pendingPayments(bill, 'review', isSettlement),
  })
}
