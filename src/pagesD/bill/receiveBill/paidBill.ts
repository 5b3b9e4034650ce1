import type { DueBill } from '@/records/due'
import { validAmount, decimal, type Amount } from '@/utils/money'

/** A bill with the payment that is being registered on it. */
export interface PaidBill extends DueBill {
  fkAgreementBillId: string
  planAmount: Amount
  commission: Amount
}

/** A payment of the whole open amount, as a preset. */
export const paidBill = (bill: DueBill): PaidBill => ({
  ...bill,
  fkAgreementBillId: bill.id,
  planAmount: bill.totalAmountSurplus,
  commission: 0,
})

/** The first fault in the amounts of a bill. */
export function billFault({ planAmount, commission, totalAmountSurplus }: PaidBill) {
  const [paid, fee] = [decimal(planAmount), decimal(commission)]
  return (
    (!validAmount(planAmount) && '请填写客户支付金额') ||
    (paid.lte(0) && '请填写正确的的客户支付金额') ||
    (fee.lt(0) && '请填写正确的的手续费') ||
    (fee.gt(paid) && '手续费不能超过客户支付金额') ||
    (paid.gt(totalAmountSurplus) && '客户支付金额超过账单金额')
  )
}
