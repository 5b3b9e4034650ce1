import { rowOf } from '../../model/menu'
import { documentsOf, paymentsOf, queue, settlementsOf } from '../../model/pending'
import { menu } from './menu'
import { periodic, settlement } from './periodic'

const at = (id: (typeof menu)[number]['id']) => rowOf(menu, id)

queue({ step: 'review', at: at('收款流水复核'), rows: paymentsOf('RentAgreementBill', 'review', periodic) })

queue({ step: 'book', at: at('系统流水付款'), rows: paymentsOf('RentContractBill', 'book', periodic) })
queue({ step: 'review', at: at('系统流水复核'), rows: paymentsOf('RentContractBill', 'review', periodic) })

for (const [who, bill] of [
  ['租客', 'RentAgreementBill'],
  ['业主', 'RentContractBill'],
] as const) {
  queue({ step: 'audit', at: at(`${who}结算审核`), rows: documentsOf(bill) })
  queue({ step: 'book', at: at(`${who}结算付款`), rows: settlementsOf(bill) })
  queue({ step: 'review', at: at(`${who}结算复核`), rows: paymentsOf(bill, 'review', settlement) })
}
