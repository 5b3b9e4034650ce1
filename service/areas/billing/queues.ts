import type { Bill } from '../../model/bills'
import { documentsOf, paymentsOf, queue, settlementsOf } from '../../model/pending'
import { menu } from './menu'

/** Work is called as in the menu, and handled where that leads. */
const at = (name: string) => ({ name, link: menu.find((row) => row.name === name)!.wxUrl })

const settlement = ({ doc }: Bill) => doc.type === 4
const periodic = (bill: Bill) => !settlement(bill)

queue({ step: 'audit', ...at('账单收款审核'), rows: paymentsOf('RentAgreementBill', 'audit', periodic) })
queue({ step: 'book', ...at('账单收款'), rows: paymentsOf('RentAgreementBill', 'book', periodic) })
queue({ step: 'review', ...at('收款流水复核'), rows: paymentsOf('RentAgreementBill', 'review', periodic) })

queue({ step: 'book', ...at('系统流水付款'), rows: paymentsOf('RentContractBill', 'book', periodic) })
queue({ step: 'review', ...at('系统流水复核'), rows: paymentsOf('RentContractBill', 'review', periodic) })

for (const [who, bill] of [
  ['租客', 'RentAgreementBill'],
  ['业主', 'RentContractBill'],
] as const) {
  queue({ step: 'audit', ...at(`${who}结算审核`), rows: documentsOf(bill) })
  queue({ step: 'book', ...at(`${who}结算付款`), rows: settlementsOf(bill) })
  queue({ step: 'review', ...at(`${who}结算复核`), rows: paymentsOf(bill, 'review', settlement) })
}
