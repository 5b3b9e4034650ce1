import { billTypes } from '../../../src/records/billPlan'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { isGiven } from '../../kernel/kind'
import type { World } from '../../kernel/world'
import { billFilter, billOf } from '../../model/bills'
import { sides } from '../../model/contractBills'
import { approvalStates } from '../../model/documents'
import { amountForRooms, flows, latestFirst, roomFilter, type Flow } from '../../model/flows'
import { writtenOffPrincipal } from '../../model/lending'
import { deductionByMeaning, keptDepositParts, meaningOf, paidParts, type Part } from '../../model/meaning'
import { isWithin, period, type Days } from '../../model/period'
import type { ContractBill, Payment } from '../../model/stored'

type Query = Record<string, any>

/** A flow, or a change without money, with its parts by meaning. Their sum is the amount that has moved. */
export interface MoneyChange {
  flow: Flow
  parts: Part[]
}

/**
 * A payment by a settlement's credit. No money moves, but the deposit in it becomes rent, for example. What was refunded
 * keeps its own rooms, unless they belong to another company.
 */
function creditChanges(w: World, flow: Flow): MoneyChange[] {
  const { id, bill, payment } = flow
  const { companyId, rooms } = bill
  const credit = billOf(w, payment.deductionBillId)
  const settlement = credit.companyId === companyId ? credit : { ...credit, companyId, rooms }
  const rest = { ...flow, id: `${id}-${settlement.doc.id}`, bill: settlement, payment: settlement.doc as Payment }
  const { paid, taken } = deductionByMeaning(w, bill, settlement, payment)
  return [
    { flow, parts: paid },
    { flow: rest, parts: taken },
  ]
}

/**
 * The day on which a settlement was first agreed to by all levels, so that corrections don't change closed months. If
 * the contract's end was postponed since, agreements from months before it don't count.
 */
function agreedOn(w: World, { id, billDate, fkProcessLevel: now }: ContractBill): string {
  const days: string[] = []
  let [agreements, levels] = [0, now]
  for (const { status, paymentId, createTime, fkProcessLevel = now } of w.by('Decision', 'docId', id)) {
    if (paymentId) continue
    if (status === 1) [agreements, levels] = [0, fkProcessLevel]
    else if (status === 3 && ++agreements === levels) days.push(createTime.slice(0, 10))
  }
  const month = billDate.slice(0, 7)
  return days.find((day) => day >= month) ?? days.at(-1) ?? billDate
}

/** The deposits that settlements keep are income on the day of the approval. */
const keptDeposits = (w: World, days?: Days) =>
  Object.values(sides)
    .flatMap(({ bill }) => w.by(bill, 'status', approvalStates.agreed))
    .filter(({ feeItemList, type }) => type === billTypes.settlement && feeItemList)
    .map((settlement) => ({ id: settlement.id, date: agreedOn(w, settlement) }))
    .filter(({ date }) => isWithin(date, days))
    .map(({ id, date }) => {
      const bill = billOf(w, id)
      return { bill, date, parts: keptDepositParts(w, bill) }
    })

/** Their principal is income for the borrower, and a loss for the lender. */
const writtenOffLoans = (w: World) =>
  w.all('RentLend').flatMap((loan) => {
    const { bill, amount = 0, date = '' } = writtenOffPrincipal(w, loan) ?? {}
    if (!bill) return []
    const own = bill.direction === 1 ? amount : -amount
    const parts: Part[] = [
      { is: meaningOf(w, bill.feeItemId), amount: -own },
      { is: 'ours', amount: own },
    ]
    return { bill: { ...bill, feeItemId: undefined }, date, parts }
  })

function changesWithoutMoney(w: World, query: Query): MoneyChange[] {
  if (isGiven(query.fkAccountId)) return []
  const [days, wanted, fits] = [period(w.today, query), billFilter(w, query), roomFilter(w, query)]
  return [...keptDeposits(w, days), ...writtenOffLoans(w)]
    .filter(({ date, bill }) => isWithin(date, days) && wanted(bill) && (!fits || bill.rooms.some(fits)))
    .map(({ bill, date, parts }) => {
      const { doc, direction } = bill
      return { flow: { id: doc.id, date, direction, amount: 0, final: true, payment: doc as Payment, bill }, parts }
    })
}

/** All changes of the companies' money, debts and profit. `some` selects among the payments that have moved money. */
export function moneyChanges(w: World, query: Query = {}, some?: (payment: Payment) => boolean): MoneyChange[] {
  const fits = roomFilter(w, query)
  // a credit may pay for rooms in another building
  const anywhere = { ...query, fkHousingId: undefined, fkBuildingId: undefined }
  return [
    ...flows(w, query, 'moved', some).map((flow) => ({ flow, parts: paidParts(w, flow.bill, flow.payment) })),
    ...flows(w, anywhere, 'deducted')
      .flatMap((flow) => creditChanges(w, flow))
      .filter(({ flow }) => !fits || flow.bill.rooms.some(fits)),
    ...changesWithoutMoney(w, query),
  ]
}

/** Income and costs, as flows. Loans, deposits and dividends are neither. */
export function earnings(w: World, { inOutType, fkFeeItemId, ...query }: Query): Flow[] {
  const about = billFilter(w, { fkFeeItemId })
  const fits = roomFilter(w, query)
  const own = moneyChanges(w, query).flatMap(({ flow, parts }) =>
    parts
      .filter(({ is }) => is === 'ours')
      .map(({ amount, subject = flow.bill.feeItemId }) => {
        const same = subject === flow.bill.feeItemId
        return {
          id: same ? flow.id : `${flow.id}-${subject}`,
          flow: same ? flow : { ...flow, bill: { ...flow.bill, feeItemId: subject } },
          amount: fits ? amountForRooms(amount, flow.bill.rooms, fits) : amount,
        }
      }),
  )
  return groupBy(own, ({ id }) => id)
    .map((some) => (some.length === 1 ? some[0]! : { ...some[0]!, amount: sum(some.map(({ amount }) => amount)) }))
    .filter(({ amount }) => amount)
    .map(({ id, flow, amount }): Flow => ({ ...flow, id, direction: amount > 0 ? 1 : 2, amount: Math.abs(amount) }))
    .filter(({ bill, direction }) => about(bill) && (!isGiven(inOutType) || direction === Number(inOutType)))
    .sort(latestFirst(({ date }) => date))
}
