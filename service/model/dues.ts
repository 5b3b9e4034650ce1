import { billTypes, shownKind } from '../../src/records/billPlan'
import { addDays, monthEnd } from '../../src/records/term'
import type { World } from '../kernel/world'
import { amounts, bills, type Bill } from './bills'
import { flows } from './flows'

/** what tenants owe, and what owners are owed */
const kinds = { 1: 'RentAgreementBill', 2: 'RentContractBill' }

export type Due = Bill & { open: number }

/** Tells the bills of a tab, which may be that of all. */
export const ofType = (billType: unknown) =>
  Number(billType) ? ({ doc }: Pick<Bill, 'doc'>) => shownKind(doc as never) === Number(billType) : () => true

/**
 * Bills of contracts with what is open on each. `timeFlag` 5 means those planned for the next month, all others mean
 * everything up to the end of this month. Settlements are paid elsewhere.
 */
export function planned(w: World, direction: Bill['direction'], timeFlag: unknown): Due[] {
  const end = monthEnd(w.today)
  const nextEnd = monthEnd(addDays(end, 1))
  const next = String(timeFlag) === '5'
  return bills(w, {}, [kinds[direction]])
    .filter(({ doc, due }) => doc.type !== billTypes.settlement && (next ? due > end && due <= nextEnd : due <= end))
    .map((bill) => ({ ...bill, open: amounts(w, bill).open }))
}

export const dues = (w: World, direction: Bill['direction'], timeFlag: unknown) =>
  planned(w, direction, timeFlag).filter(({ open }) => open > 0)

/** What the workbench sums up and the two boards list. Owners' property fees are gathered on sheets instead. */
export const boardDues = (w: World, direction: Bill['direction'], timeFlag: unknown) =>
  dues(w, direction, timeFlag).filter(({ doc }) => direction === 1 || doc.type !== billTypes.property)

/** Money of this month on the bills that the boards list. Their tile leads to the list of it. */
export const boardFlows = (w: World, inOutType: Bill['direction'], { billType, ...query }: Record<string, any> = {}) =>
  flows(w, { ...query, yearMonth: w.today.slice(0, 7), inOutType })
    .filter(({ bill }) => ofType(billType)(bill))
    .filter(
      ({ bill: { kind, doc } }) =>
        kind === kinds[inOutType] &&
        doc.type !== billTypes.settlement &&
        (inOutType === 1 || doc.type !== billTypes.property),
    )

/** Late is what is open after its planned day and the time that its contract gives. */
export const overdue = (w: World, { due, lateFrom }: Pick<Bill, 'due' | 'lateFrom'>) =>
  lateFrom ? lateFrom <= w.today : due < w.today
