import { rowOf } from '../../model/menu'
import { documentsOf, paymentsOf, queue, settlementsOf } from '../../model/pending'
import { menu } from './menu'
import { periodic, settlement } from './periodic'

queue({ step: 'review', at: rowOf(menu, '收款流水复核'), rows: paymentsOf('RentAgreementBill', 'review', periodic) })

queue({ step: 'book', at: rowOf(menu, '系统流水付款'), rows: paymentsOf('RentContractBill', 'book', periodic) })
queue({ step: 'review', at: rowOf(menu, '系统流水复核'), rows: paymentsOf('RentContractBill', 'review', periodic) })

for (const [who, bill] of [
  ['租客', 'RentAgreementBill'],
  ['业主', 'RentContractBill'],
] as const) {
  queue({ step: 'audit', at: rowOf(menu, `${who}结算审核`), rows: documentsOf(bill) })
  queue({ step: 'book', at: rowOf(menu, `${who}结算付款`), rows: settlementsOf(bill) })
  queue({ step: 'review', at: rowOf(menu, `${who}结算复核`), rows: paymentsOf(bill, 'review', settlement) })
}
