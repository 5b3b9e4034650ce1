import type { Period } from '@/components/periodBar/periodBar.vue'
import type { CostGroup } from '@/records/decorationCost'
import { decimal, type Amount } from '@/utils/money'

/** A cost with its amounts and its parts. */
export interface CostLine {
  name: string
  amounts: readonly Amount[]
  lines?: readonly CostLine[]
}

/** Lines for groups, their subjects and their payees, with the due and the open amount. */
export const costLines = (groups: readonly CostGroup[]): CostLine[] =>
  groups.map(({ twoFeeName, twoTotal, twoTotalUn, twoList = [] }) => ({
    name: twoFeeName,
    amounts: [twoTotal, twoTotalUn],
    lines: twoList.map(({ threeFeeName, threeTotal, threeTotalUn, threeList = [] }) => ({
      name: threeFeeName,
      amounts: [threeTotal, threeTotalUn],
      lines: threeList.map(({ objPersonName, amount, amountUn }) => ({
        name: objPersonName,
        amounts: [amount, amountUn],
      })),
    })),
  }))

/** The open amounts alone, without settled lines. */
export const openLines = (lines: readonly CostLine[]): CostLine[] =>
  lines
    .filter(({ amounts }) => decimal(amounts.at(-1)).gt(0))
    .map((line) => ({
      ...line,
      amounts: line.amounts.slice(-1),
      ...(line.lines && { lines: openLines(line.lines) }),
    }))

/** The period to send. Its days apply only to a custom one (4). */
export const periodAsked = ({ timeType, ...days }: Period) => ({ timeType, ...(timeType === 4 && days) })
