import type { LeaseBill } from '@/records/collection'
import { getNowDate } from '@/utils/common'
import { decimal, sum, type Amount } from '@/utils/money'

/** A payment that is being registered, with the open amount of its bill. */
export interface Collection {
  payDate: string
  planAmount: Amount
  commission: Amount
  payAmount: number
  /** 1 a part, 2 all of it; nothing chosen at first */
  payStatus?: string
  /** 0 scanned, 1 transferred */
  payMethod: string
  img?: string
  memo: string
  totalAmountReal?: number
  totalAmountSurplus?: number
  deductionBillId?: string
  deductionTotalAmount?: number
  deductionAmount?: Amount
}

/** The bill's amounts as the user sees them. The service refuses if somebody else has registered a payment since. */
export const seenBillFields = ({
  totalAmountReal,
  totalAmountSurplus,
  deductionBillId,
  deductionAmount: deductionTotalAmount,
}: Partial<LeaseBill>) => ({ totalAmountReal, totalAmountSurplus, deductionBillId, deductionTotalAmount })

export function newCollection(bill: Partial<LeaseBill>): Collection {
  const { totalAmountSurplus, deductionAmount, deductionNews } = bill
  const more = deductionAmount && totalAmountSurplus !== undefined && deductionAmount > totalAmountSurplus
  return {
    payDate: getNowDate(),
    planAmount: '',
    commission: 0,
    payAmount: 0,
    payMethod: '0',
    memo: '',
    ...seenBillFields(bill),
    deductionAmount: deductionNews ? '' : more ? totalAmountSurplus : deductionAmount,
  }
}

/** The faults of a payment, in the order in which the user is told. */
export function collectionFaults(form: Collection) {
  const { planAmount, commission, deductionAmount, deductionTotalAmount, totalAmountSurplus } = form
  const over = (amount: Amount, limit: Amount) =>
    limit !== undefined && limit !== null && decimal(amount).gt(decimal(limit))
  /** a typed 0 is right if a deduction pays the bill */
  const deducted = planAmount && decimal(deductionAmount).gt(0)
  return [
    !form.payDate && '请选择收款日期',
    decimal(planAmount).eq(0) && !deducted && '请填写客户支付金额',
    decimal(planAmount).lt(0) && '请填写正确的的客户支付金额',
    decimal(commission).lt(0) && '请填写正确的的手续费',
    !form.payStatus && '请选择收款状态',
    !form.payMethod && '请选择收款方式',
    over(commission, planAmount) && '手续费不能超过客户支付金额',
    over(deductionAmount, deductionTotalAmount) && '剩余抵扣金额不足',
    over(planAmount, totalAmountSurplus) && '客户支付金额超过未发起金额',
    over(deductionAmount, totalAmountSurplus) && '抵扣金额超过未发起金额',
    over(sum([planAmount, deductionAmount]), totalAmountSurplus) && '(客户支付金额+抵扣金额)超过未发起金额',
  ]
}
