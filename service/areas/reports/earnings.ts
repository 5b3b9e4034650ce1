import { billTypes } from '../../../src/records/billPlan'
import { groupBy } from '../../../src/utils/groupBy'
import { round, sum } from '../../../src/utils/money'
import { given } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { states } from '../../model/approvals'
import { asked, billOf, billRules, type Bill } from '../../model/bills'
import { sides } from '../../model/contractBills'
import { decisionsOn } from '../../model/decisions'
import { decorationDeposits, isDeposit } from '../../model/deposits'
import { flows, roomsAsked, share, type Flow } from '../../model/flows'
import { period, within } from '../../model/period'
import { isRefund, worth } from '../../model/refunds'
import { deliveredSubject } from '../../model/subjects'

type Query = Record<string, any>

const signed = (direction: Bill['direction'], amount: number) => (direction === 1 ? amount : -amount)
/** What a settlement comes to without the deposit that goes back. */
const ownWorth = (w: World, kind: string, { feeItemList }: Doc) =>
  worth(feeItemList.filter((line: Doc) => !isRefund(kind, line) && !decorationDeposits(w).includes(line.fkFeeItemId)))

/**
 * What was earned with money on a bill, or below zero spent. Loans and deposits are neither: they go back one day, and
 * whole, so that what the channel kept of them is spent. Where a settlement gives a deposit back, only what it keeps of it
 * or adds to it counts.
 */
function earned(w: World, { kind, doc, feeItemId, direction }: Bill, amount: number, fee = 0) {
  if (billRules(kind).lent || isDeposit(w, feeItemId)) return -fee
  const [whole, own] = doc.feeItemList ? [worth(doc.feeItemList), ownWorth(w, kind, doc)] : [0, 0]
  if (own === whole) return signed(direction, amount)
  return whole ? round((signed(direction, amount) * own) / whole) : 0
}

interface Part {
  flow: Flow
  amount: number
}

/**
 * With what is left of a settlement other bills are paid, without any money: the deposit in it becomes rent. What else it
 * gives back, or keeps, is told as a settlement.
 */
function deducted(w: World, flow: Flow): Part[] {
  const { id, amount, bill } = flow
  const { companyId, rooms } = bill
  const settlement = { ...billOf(w, flow.payment.deductionBillId), companyId, rooms }
  const rest = { ...flow, id: `${id}-${settlement.doc.id}`, bill: settlement, payment: settlement.doc }
  return [
    { flow, amount: earned(w, bill, amount) },
    { flow: rest, amount: earned(w, settlement, amount) },
  ]
}

/** What is spent on money that goes back one day is the channel's fee, and stands with the others. */
function received(w: World, flow: Flow, fee = 0): Part {
  const { bill } = flow
  const amount = earned(w, bill, flow.amount, fee)
  if (!fee || amount !== -fee) return { flow, amount }
  const feeItemId = deliveredSubject(w, '银行手续费').id
  return { flow: { ...flow, bill: { ...bill, feeItemId } }, amount }
}

/** Settlements that leave nothing to pay: what they keep of a deposit is earned on the day on which they are agreed to. */
function settledEvenly(w: World, query: Query): Part[] {
  const [days, wanted, fits] = [period(w.today, query), asked(w, query), roomsAsked(w, query)]
  if (given(query.fkAccountId)) return []
  return Object.values(sides)
    .flatMap(({ bill }) => w.by(bill, 'status', states.agreed))
    .filter(({ feeItemList, type }) => type === billTypes.settlement && !worth(feeItemList))
    .map((doc) => ({ doc, date: (decisionsOn(w, 'docId', doc.id).at(-1)?.createTime ?? doc.billDate).slice(0, 10) }))
    .filter(({ date }) => within(date, days))
    .map((settled) => ({ ...settled, bill: billOf(w, settled.doc.id) }))
    .filter(({ bill }) => wanted(bill) && (!fits || bill.rooms.some(fits)))
    .map(({ bill, doc, date }) => {
      const own = ownWorth(w, bill.kind, doc)
      const amount = fits ? share(own, bill.rooms, fits) : own
      const flow = { id: doc.id, date, direction: bill.direction, amount: 0, final: true, payment: doc, bill }
      return { flow, amount }
    })
}

/** What was earned and spent, as flows: money that moved, and deposits that were kept. */
export function earnings(w: World, { inOutType, fkFeeItemId, ...query }: Query): Flow[] {
  const about = asked(w, { fkFeeItemId })
  const fits = roomsAsked(w, query)
  const fee = ({ bill, payment }: Flow) =>
    fits ? share(payment.commission ?? 0, bill.rooms, fits) : payment.commission
  const parts = [
    ...flows(w, query).map((flow) => received(w, flow, fee(flow))),
    ...flows(w, query, 'deducted').flatMap((flow) => deducted(w, flow)),
    ...settledEvenly(w, query),
  ]
  return groupBy(parts, ({ flow }) => flow.id)
    .map((some) => ({ flow: some[0]!.flow, amount: sum(some.map(({ amount }) => amount)) }))
    .filter(({ amount }) => amount)
    .map(({ flow, amount }): Flow => ({ ...flow, direction: amount > 0 ? 1 : 2, amount: Math.abs(amount) }))
    .filter(({ bill, direction }) => about(bill) && (!given(inOutType) || direction === Number(inOutType)))
    .sort((a, b) => (`${a.date} ${a.id}` < `${b.date} ${b.id}` ? 1 : -1))
}
