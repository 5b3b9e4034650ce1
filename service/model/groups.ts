import { fewNames } from '../../src/utils/common'
import { minus, round, type Amount } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { amounts, billOf } from './bills'
import { registerPayment, type NewPayment } from './payments'

interface CollectionPart {
  billId: string
  planAmount: Amount
  commission?: Amount
}

/**
 * Divides a sum over bills: each one in turn takes its open amount, until nothing is left. Each part has to be
 * registered before the next one is taken, since a rent that came earlier lowers its late charges.
 */
export function* spreadOverBills(
  w: World,
  billIds: string[],
  planAmount: Amount,
  commission: Amount = 0,
): Generator<CollectionPart> {
  let [left, fee] = [round(planAmount), round(commission)]
  for (const billId of billIds) {
    const part = { billId, planAmount: Math.min(left, amounts(w, billOf(w, billId)).open), commission: 0 }
    part.commission = Math.min(fee, part.planAmount)
    left = minus(left, part.planAmount)
    fee = minus(fee, part.commission)
    if (part.planAmount > 0) yield part
  }
  if (left > 0) refuse(`客户支付金额比未发起金额多${left}元，请核对`)
}

/** The names of the people who have paid a group: 赵敏、钱程 */
function payersOf(w: World, groupId: string) {
  const people = w.by('Payment', 'groupId', groupId).map(({ billId }) => billOf(w, billId).person)
  const names = new Map(people.map(({ id, name }) => [id, name]))
  return fewNames([...names.values()], String, '人', 3)
}

/**
 * Registers one collection over several bills, as one group for each company that receives a part. The parts of a group
 * are booked and reviewed together, under its name; without one, it is named after its payers. Without a date, the parts
 * are registered on their planned days.
 */
export function registerGroup(
  w: World,
  name: string | undefined,
  parts: Iterable<CollectionPart>,
  fields: Omit<NewPayment, 'planAmount'>,
) {
  const groups = new Map<string, Doc>()
  for (const { billId, ...part } of parts) {
    const { companyId, due } = billOf(w, billId)
    const group = groups.get(companyId) ?? w.add('RentCollectGroup', {})
    groups.set(companyId, group)
    registerPayment(w, billId, { ...fields, payDate: fields.payDate || due, ...part, groupId: group.id })
  }
  if (!groups.size) refuse('请至少选择一项')
  return [...groups.values()].map(({ id }) => w.put('RentCollectGroup', id, { name: name || payersOf(w, id) }))
}
