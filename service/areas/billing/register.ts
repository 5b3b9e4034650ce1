import { billTypes } from '../../../src/records/billPlan'
import { collectionWays } from '../../../src/records/collection'
import { minus } from '../../../src/utils/money'
import { maskedRecord } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { paymentHistory } from '../../model/approvals'
import { billOf, livePayments } from '../../model/bills'
import { settlementOf } from '../../model/contractBills'
import type { Payment } from '../../model/stored'

/** Returns a bill on which tenants' payments can be registered. Settlements have a queue of their own. */
export function collectableBill(w: World, id: unknown) {
  const bill = billOf(w, id)
  if (bill.kind !== 'RentAgreementBill') refuse('该账单不可登记')
  return bill.doc.type === billTypes.settlement ? refuse('结算账单请在“租客结算收付款”中处理') : bill
}

/** A payment as the registers of a bill show it. */
export function registeredPayment(w: World, payment: Payment) {
  return {
    ...maskedRecord(w, payment),
    // pages show these as "全部" and "部分"
    payStatus: payment.closes ? 2 : 1,
    img: payment.picPaths,
    payMethodDesc: collectionWays.find(({ value }) => value === String(payment.payMethod))?.name ?? '',
    finalAuditFlag: payment.stage === 'done' ? 1 : 0,
    // amounts that an earlier settlement has paid moved no money
    cancelTag: payment.cashDate && payment.payAmount ? 1 : 0,
    dedBillTag: 0,
    auditList: paymentHistory(w, payment),
  }
}
type RegisterEntry = ReturnType<typeof registeredPayment> & Doc

/** The part of a payment that an earlier settlement has paid, as a second row. It is withdrawn with the first. */
const deductionRow = (row: RegisterEntry) => ({
  ...row,
  ...(row.planAmount && { id: `${row.id}-1`, cancelTag: 1 }),
  dedBillTag: 1,
  payAmount: row.deductionAmount,
  planAmount: 0,
  commission: 0,
  auditList: [],
})

/** The part of a bill that its contract's settlement pays. It is withdrawn with the settlement. */
function settledRows(w: World, billId: unknown) {
  const { masterId, settled } = billOf(w, billId)
  const settlement = settled && settlementOf(w, 'lease', masterId)
  if (!settlement) return []
  const { id, coveredOn: payDate, createName, createTime } = settlement
  const row = { payDate, createName, createTime, memo: '结算账单', dedBillTag: 1, cancelTag: 1 }
  const amounts = { planAmount: 0, commission: 0, auditList: [] }
  return [minus(settled.amount, settled.paid), settled.paid]
    .map((payAmount, finalAuditFlag) => ({
      ...row,
      ...amounts,
      id: `${id}-${billId}-${finalAuditFlag}`,
      payAmount,
      finalAuditFlag,
    }))
    .filter(({ payAmount }) => payAmount)
}

/** All payments that count on a bill, latest first. */
export const billRegister = (w: World, billId: unknown) => [
  ...settledRows(w, billId),
  ...livePayments(w, billId)
    .map((payment) => registeredPayment(w, payment) as RegisterEntry)
    .reverse()
    .flatMap((row) => [...(row.planAmount ? [row] : []), ...(row.deductionAmount ? [deductionRow(row)] : [])]),
]
