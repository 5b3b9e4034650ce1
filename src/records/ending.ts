/** Computes the amounts due after a contract ends early. */
import { decimal, minus, round, sum, type Amount } from '@/utils/money'
import { billTypes, planBills, type PlannedBill, type Side, type Terms } from './billPlan'
import { totalRoomSize, type ContractBill, type ContractRoom } from './contract'

/** The last days that are paid for. Rent and property fees may have last days of their own. */
export interface LastDays {
  abortDate?: string
  abortDateRent?: string
  abortDateProperty?: string
}
type Planned = Pick<PlannedBill, 'periodNum' | 'billDate'> & { type: number }
type Ending = Terms & LastDays & { housingFormList: ContractRoom[] }

const endOf = (type: number, { abortDate, abortDateRent, abortDateProperty }: LastDays) =>
  ({ 2: abortDateRent, 3: abortDateProperty })[type] || abortDate

const keyOf = ({ type, periodNum, billDate }: Planned) => `${type} ${periodNum} ${billDate}`

export interface OwedAmount {
  amount: number
  /** the days that the amount covers, if these are not all of the bill's */
  memo?: string
}

/** Returns a function that reduces a bill's agreed amount to the time until the contract's end. */
export function amountsUntilEnd(side: Side, contract: Ending, ends: LastDays = contract) {
  const area = totalRoomSize(contract.housingFormList) || 1
  const plans = new Map<string, Map<string, PlannedBill>>()
  const plan = (until: string) => {
    const known = plans.get(until)
    if (known) return known
    const made = new Map(planBills(side, contract, area, until).map((bill) => [keyOf(bill), bill]))
    plans.set(until, made)
    return made
  }
  return (bill: Planned, agreed: Amount): OwedAmount => {
    // the contract never began, so not even a deposit or a fee is due
    if (ends.abortDate && ends.abortDate < contract.begDate) return { amount: 0 }
    const end = endOf(bill.type, ends)
    if (!end || end >= contract.endDate) return { amount: round(agreed) }
    const [whole, left] = [contract.endDate, end].map((day) => plan(day).get(keyOf(bill)))
    // a bill that doesn't follow from the terms is due as a whole if it is dated up to the end
    if (!whole) return { amount: bill.billDate <= end ? round(agreed) : 0 }
    if (!left) return { amount: 0 }
    const share = whole.totalAmountAble ? decimal(left.totalAmountAble).div(whole.totalAmountAble) : 1
    const amount = round(decimal(agreed).times(share).toFixed())
    return left.billMemo === whole.billMemo ? { amount } : { amount, memo: left.billMemo }
  }
}

/** The sum by which open bills shrink if the contract ends on these days. */
export function cancelledTotal(side: Side, contract: Ending & { billFormList?: ContractBill[] }, ends: LastDays) {
  const until = amountsUntilEnd(side, contract, ends)
  const planned = (contract.billFormList ?? []).filter(
    ({ type }) => type !== billTypes.settlement && type !== billTypes.late,
  )
  return sum(
    planned.map((bill) => {
      const { amount } = until(bill, bill.totalAmountAgreed ?? bill.totalAmountReal)
      return Math.max(0, Math.min(bill.totalAmountSurplus, minus(bill.totalAmountReal, amount)))
    }),
  )
}
