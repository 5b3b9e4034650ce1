import { minus, round, type Amount } from '../../src/utils/money'
import { refuse, type World } from '../kernel/world'
import { amounts, billOf } from './bills'
import { raise, type Raise } from './payments'

interface Part {
  billId: string
  planAmount: Amount
  commission?: Amount
  payDate?: string
}

/** Divides a sum over bills: each one in turn takes its open amount, until nothing is left. */
export function spread(w: World, billIds: string[], planAmount: Amount, commission: Amount = 0): Part[] {
  let [left, fee] = [round(planAmount), round(commission)]
  const parts = billIds.map((billId) => {
    const part = { billId, planAmount: Math.min(left, amounts(w, billOf(w, billId)).open), commission: 0 }
    part.commission = Math.min(fee, part.planAmount)
    left = minus(left, part.planAmount)
    fee = minus(fee, part.commission)
    return part
  })
  if (left > 0) refuse('金额超过未发起金额，请核对')
  return parts.filter((part) => part.planAmount > 0)
}

/** Registers one collection over several bills. Its parts are booked and reviewed together, under its name. */
export function raiseGroup(w: World, name: string, parts: Part[], fields: Omit<Raise, 'planAmount'>) {
  if (!parts.length) refuse('请至少选择一项')
  const group = w.add('RentCollectGroup', { name })
  for (const { billId, ...part } of parts) raise(w, billId, { ...fields, ...part, groupId: group.id })
  return group
}
