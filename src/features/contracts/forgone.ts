import type { Side } from '@/records/billPlan'
import type { Contract } from '@/records/contract'
import { lost, type Ends } from '@/records/ending'
import { showAmount } from '@/utils/money'

/** What a contract's end costs, for whoever is about to choose the day: a wrong year would be a lot. */
export function forgone(side: Side, contract: Contract, ends: Ends) {
  const amount = lost(side, contract, ends)
  const [open, claimed] = side === 'lease' ? ['未收', '收取'] : ['未付', '支付']
  return amount ? `终止后，${open}账单中有${showAmount(amount)}元不再${claimed}。` : ''
}
