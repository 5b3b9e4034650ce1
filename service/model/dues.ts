import { billTypes, shownBillType } from '../../src/records/billPlan'
import { addDays, monthEnd } from '../../src/records/term'
import { cachedForTeam, type World } from '../kernel/world'
import { amounts, bills, type Bill } from './bills'
import { flows } from './flows'
import { openBills } from './openBills'

/** kinds of bills by direction: tenants' and owners' */
const kindByDirection = { 1: 'RentAgreementBill', 2: 'RentContractBill' }

export type DueBill = Bill & { open: number }

/** Returns a filter for the bills of a tab; without a type, for all. */
export const hasBillType = (billType: unknown) =>
  Number(billType) ? ({ doc }: Pick<Bill, 'doc'>) => shownBillType(doc as never) === Number(billType) : () => true

/** Cached, since the workbench, its boards and their figures use the same bills. */
const selectDues = cachedForTeam(
  (w, direction: Bill['direction'], next: boolean, isOpen: boolean): readonly DueBill[] => {
    const end = monthEnd(w.today)
    const first = addDays(end, 1)
    const days = next ? { startTime: first, endTime: monthEnd(first) } : { endTime: end }
    const unpaid = openBills(w)
    return bills(w, days, [kindByDirection[direction]], (doc) => unpaid.has(doc) === isOpen)
      .filter(({ doc }) => doc.type !== billTypes.settlement)
      .flatMap((bill) => {
        const { open } = amounts(w, bill)
        return open > 0 === isOpen ? { ...bill, open } : []
      })
  },
)

/**
 * Open bills of contracts. `timeFlag` 5 means those planned for the next month, all others mean everything up to the
 * end of this month. Settlements have their own queues.
 */
export const dues = (w: World, direction: Bill['direction'], timeFlag: unknown) =>
  selectDues(w, direction, String(timeFlag) === '5', true)

/** Like `dues`, but the bills that are completely paid or under way. */
export const doneDues = (w: World, direction: Bill['direction'], timeFlag: unknown) =>
  selectDues(w, direction, String(timeFlag) === '5', false)

/** Returns a filter for the bills of a board. Owners' property fees are gathered on sheets instead. */
const isOnBoard =
  (direction: Bill['direction']) =>
  ({ kind, doc }: Bill) =>
    kind === kindByDirection[direction] &&
    doc.type !== billTypes.settlement &&
    (direction === 1 || doc.type !== billTypes.property)

/** The bills that the workbench sums up and the two boards list. */
export const boardDues = (w: World, direction: Bill['direction'], timeFlag: unknown) =>
  dues(w, direction, timeFlag).filter(isOnBoard(direction))

/** Money of this month on the bills that the boards list. Their tile leads to the list of it. */
export const boardFlows = (w: World, inOutType: Bill['direction'], { billType, ...query }: Record<string, any> = {}) =>
  flows(w, { ...query, yearMonth: w.today.slice(0, 7), inOutType }).filter(
    ({ bill }) => hasBillType(billType)(bill) && isOnBoard(inOutType)(bill),
  )

/** Whether an open bill is overdue: after its planned day and the contract's days of grace. */
export const isOverdue = (w: World, { due, lateFrom }: Pick<Bill, 'due' | 'lateFrom'>) =>
  lateFrom ? lateFrom <= w.today : due < w.today
