import type { SettlementFeeLine, SettlementLine } from '@/records/settlement'
import { usePage } from '@/shell/page'
import { validAmount, minus, round, sum, type Amount } from '@/utils/money'

export interface FeeLine extends SettlementLine, Pick<SettlementFeeLine, 'realAmount' | 'lowered'> {
  /** true if its amount can't be edited, like that of the deposit */
  disabled?: boolean
}
interface Fees {
  inFeeItemList: FeeLine[]
  outFeeItemList: FeeLine[]
}

/** The data sent for a settlement. */
export interface Settlement extends Fees {
  abortDate: string
  /** all lines, those of income first */
  feeFormList: FeeLine[]
  /** the total; negative if the team pays */
  realAmount: number
  /** whether the amount that the lines leave open is waived, and that amount */
  letOff: boolean
  letOffAmount: number
}

/** The lines of a stored settlement as lines of the form. */
export const storedLines = (lines: readonly SettlementFeeLine[] = [], type: 1 | 2): FeeLine[] =>
  lines
    .filter(({ fkFeeItemType }) => Number(fkFeeItemType) === type)
    .map((line) => ({ ...line, id: line.fkFeeItemId, name: line.fkFeeItemName ?? '', amount: line.realAmount }))

/** Sets the deposit's line to the held amount, and locks it. */
export const withDeposit = (lines: readonly FeeLine[] = [], id: string, held?: Amount): FeeLine[] =>
  lines.map((line) => (line.id === id ? { ...line, disabled: true, amount: held ?? line.amount } : line))

const total = (lines: readonly FeeLine[]) => round(sum(lines.map((line) => line.amount)))
const numericLines = (lines: readonly FeeLine[]) =>
  lines.map((line) => ({
    ...line,
    amount: validAmount(line.amount) === undefined ? null : Number(validAmount(line.amount)),
  }))

/**
 * Manages the lines of a settlement in the form's record, with each subject once for income and once for expenses:
 * `const fees = useFeeLines(form)` with `<FeeSections :fees="fees" />`, and `fees.settled()` to send.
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
  /** the total; negative if the team pays */
  const owed = () => minus(income.total, expense.total)

  return {
    sections: [income, expense],
    owed,
    /** the lines with numeric amounts, and their totals */
    settled: () => ({
      inFeeItemList: numericLines(income.lines),
      outFeeItemList: numericLines(expense.lines),
      total: income.total,
      total2: expense.total,
      realAmount: owed(),
    }),
  }
}
