import type { Period } from '@/components/periodBar/periodBar.vue'
import type { CostGroup } from '@/records/decorationCost'
import { decimal, type Amount } from '@/utils/money'

/** What something costs, and the lines that explain it. */
export interface CostLine {
  name: string
  amounts: readonly Amount[]
  lines?: readonly CostLine[]
}

/** Groups, their subjects and who is paid: what is due, and what of it is open. */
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

/** Only what is open, without the lines that are settled. */
export const openLines = (lines: readonly CostLine[]): CostLine[] =>
  lines
    .filter(({ amounts }) => decimal(amounts.at(-1)).gt(0))
    .map((line) => ({
      ...line,
      amounts: line.amounts.slice(-1),
      ...(line.lines && { lines: openLines(line.lines) }),
    }))

/** The days of a period count for the user's own only. */
export const periodAsked = ({ timeType, ...days }: Period) => ({ timeType, ...(timeType === 4 && days) })
