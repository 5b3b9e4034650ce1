import type { Side } from '@/records/billPlan'
import type { Contract } from '@/records/contract'
import { lost, type Ends } from '@/records/ending'
import { showAmount } from '@/utils/money'

/** What a contract's end costs, for whoever is about to choose the day: a wrong year would be a lot. */
export function forgone(side: Side, contract: Contract, ends: Ends) {
  const amount = lost(side, contract, ends)
  return amount ? `终止后，未付账单中有${showAmount(amount)}元不再${side === 'lease' ? '收取' : '支付'}。` : ''
}
