import type { Side } from '@/records/billPlan'
import type { Contract } from '@/records/contract'
import { cancelledTotal, type LastDays } from '@/records/ending'
import { showAmount } from '@/utils/money'

/**
 * The total of the bills that are cancelled by ending a contract on these days, as a note while the user chooses them.
 */
export function cancelledBillsNote(side: Side, contract: Contract, ends: LastDays) {
  const amount = cancelledTotal(side, contract, ends)
  const [moved, claimed] = side === 'lease' ? ['收款', '收取'] : ['付款', '支付']
  return amount ? `终止日期之后尚未${moved}的账单共${showAmount(amount)}元，不再${claimed}。` : ''
}
