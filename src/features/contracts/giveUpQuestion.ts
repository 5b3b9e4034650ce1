import type { ContractBill } from '@/records/contract'
import { minus, showAmount } from '@/utils/money'

/** The question before withdrawn payments (收款 or 付款) are given up, which a bill still waits for. */
export function giveUpQuestion({ reopened, totalAmountSurplus }: Partial<ContractBill>, money: '收款' | '付款') {
  const rest = minus(totalAmountSurplus, reopened)
  const stays = rest ? `其余${showAmount(rest)}元仍需${money}。` : ''
  return `已撤回或删除的${money}中，有${showAmount(reopened)}元待重新登记。${stays}确认不再登记吗?`
}
