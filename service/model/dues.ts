import { billTypes, shownKind } from '../../src/records/billPlan'
import { addDays, monthEnd } from '../../src/records/term'
import { shared, type World } from '../kernel/world'
import { amounts, bills, type Bill } from './bills'
import { flows } from './flows'

/** what tenants owe, and what owners are owed */
const kinds = { 1: 'RentAgreementBill', 2: 'RentContractBill' }

export type Due = Bill & { open: number }

/** Tells the bills of a tab, which may be that of all. */
export const ofType = (billType: unknown) =>
  Number(billType) ? ({ doc }: Pick<Bill, 'doc'>) => shownKind(doc as never) === Number(billType) : () => true

/** The workbench, the boards behind it and their figures all ask for the same. */
const found = shared((w, direction: Bill['direction'], next: boolean, isOpen: boolean): readonly Due[] => {
  const end = monthEnd(w.today)
  const first = addDays(end, 1)
  return bills(w, next ? { startTime: first, endTime: monthEnd(first) } : { endTime: end }, [kinds[direction]])
    .filter(({ doc }) => doc.type !== billTypes.settlement)
    .flatMap((bill) => {
      const { open } = amounts(w, bill)
      return open > 0 === isOpen ? { ...bill, open } : []
    })
})

/**
 * Bills of contracts of which something is open. `timeFlag` 5 means those planned for the next month, all others mean
 * everything up to the end of this month. Settlements are paid elsewhere.
 */
export const dues = (w: World, direction: Bill['direction'], timeFlag: unknown) =>
  found(w, direction, String(timeFlag) === '5', true)

/** The same of which nothing is open any more. */
export const doneDues = (w: World, direction: Bill['direction'], timeFlag: unknown) =>
  found(w, direction, String(timeFlag) === '5', false)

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
