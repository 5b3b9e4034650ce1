import type { SettlementFeeLine, SettlementLine } from '@/records/settlement'
import { usePage } from '@/shell/page'
import { amount, minus, round, sum, type Amount } from '@/utils/money'

export interface FeeLine extends SettlementLine {
  /** its amount is settled, as that of a deposit */
  disabled?: boolean
}
interface Fees {
  inFeeItemList: FeeLine[]
  outFeeItemList: FeeLine[]
}

/** What is sent when a contract is settled. */
export interface Settlement extends Fees {
  abortDate: string
  /** all lines, those of income first */
  feeFormList: FeeLine[]
  /** what the team receives; less than 0 is what it pays */
  realAmount: number
  /** what the lines leave open is owed no longer, and how much that is */
  letOff: boolean
  letOffAmount: number
}

/** The lines of a stored settlement, called by their subjects, as those are that are added. */
export const storedLines = (lines: readonly SettlementFeeLine[] = [], type: 1 | 2): FeeLine[] =>
  lines
    .filter(({ fkFeeItemType }) => Number(fkFeeItemType) === type)
    .map((line) => ({ ...line, id: line.fkFeeItemId, name: line.fkFeeItemName ?? '', amount: line.realAmount }))

/** The deposit's line cannot be changed: it gives back what is held. */
export const withDeposit = (lines: readonly FeeLine[] = [], id: string, held?: Amount): FeeLine[] =>
  lines.map((line) => (line.id === id ? { ...line, disabled: true, amount: held ?? line.amount } : line))

const total = (lines: readonly FeeLine[]) => round(sum(lines.map((line) => line.amount)))
const numbered = (lines: readonly FeeLine[]) =>
  lines.map((line) => ({ ...line, amount: amount(line.amount) === undefined ? null : Number(amount(line.amount)) }))

/**
 * What is settled at the end of a contract: lines of income and of expense, each subject once on a side. They lie in the
 * form's record. `const fees = useFeeLines(form)` with `<FeeSections :fees="fees" />`, and `fees.settled()` to send.
 */
export function useFeeLines(form: Fees) {
  const { open } = usePage()
  const section = (name: string, type: 1 | 2, list: keyof Fees) => ({
    name,
    type,
    get lines() {
      return form[list]
    },
    get total() {
      return total(form[list])
    },
    add() {
      const take = (picked: FeeLine[]) => {
        const known = new Set(form[list].map(({ id }) => id))
        form[list].push(...picked.filter(({ id }) => !known.has(id)))
      }
      open('/pagesB/select/selectFreeItem', { type }, { selectFreeResult: take })
    },
    remove: (line: FeeLine) => void form[list].splice(form[list].indexOf(line), 1),
  })
  const [income, expense] = [section('收入', 1, 'inFeeItemList'), section('支出', 2, 'outFeeItemList')]
  /** what the team receives; less than 0 is what it pays */
  const owed = () => minus(income.total, expense.total)

  return {
    sections: [income, expense],
    owed,
    /** the lines with their amounts as numbers, and what they come to */
    settled: () => ({
      inFeeItemList: numbered(income.lines),
      outFeeItemList: numbered(expense.lines),
      total: income.total,
      total2: expense.total,
      realAmount: owed(),
    }),
  }
}
