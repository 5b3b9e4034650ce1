import { rowOf } from '../../model/menu'
import { payableSettlements, pendingDocuments, pendingPayments, queue } from '../../model/pending'
import { menu } from './menu'
import { isPeriodic, isSettlement } from './periodic'

queue({
  step: 'review',
  at: rowOf(menu, '收款流水复核'),
  rows: pendingPayments('RentAgreementBill', 'review', isPeriodic),
})

queue({ step: 'book', at: rowOf(menu, '系统流水付款'), rows: pendingPayments('RentContractBill', 'book', isPeriodic) })
queue({
  step: 'review',
  at: rowOf(menu, '系统流水复核'),
  rows: pendingPayments('RentContractBill', 'review', isPeriodic),
})

for (const [who, bill] of [
  ['租客', 'RentAgreementBill'],
  ['业主', 'RentContractBill'],
] as const) {
  queue({ step: 'audit', at: rowOf(menu, `${who}结算审核`), rows: pendingDocuments(bill) })
  queue({ step: 'book', at: rowOf(menu, `${who}结算付款`), rows: payableSettlements(bill) })
  queue({ step: 'review', at: rowOf(menu, `${who}结算复核`), rows: pendingPayments(bill, 'review', isSettlement) })
}
