import dayjs from 'dayjs'
import type { World } from '../kernel/world'
import { amounts, bills, type Bill } from './bills'

/** what tenants owe, and what owners are owed */
const kinds = { 1: 'RentAgreementBill', 2: 'RentContractBill' }

/**
 * Bills of contracts on which something is still open, with that amount. `timeFlag` 5 means those planned for the next
 * month, all others mean everything up to the end of this month. Settlements are paid elsewhere.
 */
export function dues(w: World, direction: Bill['direction'], timeFlag: unknown): (Bill & { open: number })[] {
  const end = dayjs(w.today).endOf('month').format('YYYY-MM-DD')
  const nextEnd = dayjs(w.today).add(1, 'month').endOf('month').format('YYYY-MM-DD')
  const next = String(timeFlag) === '5'
  return bills(w, {}, [kinds[direction]])
    .filter(({ doc, due }) => doc.type !== 4 && (next ? due > end && due <= nextEnd : due <= end))
    .flatMap((bill) => {
      const { open } = amounts(w, bill)
      return open > 0 ? [{ ...bill, open }] : []
    })
}

export const overdue = (w: World, { due }: Pick<Bill, 'due'>) => due < w.today
