import { computed, shallowRef } from 'vue'
import type { Side } from '@/records/billPlan'
import type { SettlementPresets, SettlementLine } from '@/records/settlement'
import { decimal, minus, round, showAmount, sum } from '@/utils/money'
import type { FeeLine } from './useFeeLines'

interface Form {
  inFeeItemList: FeeLine[]
  outFeeItemList: FeeLine[]
  letOff?: boolean
}

/** Copies of the proposed lines for the form, since the originals are needed for comparison. */
const copyLines = (lines: readonly SettlementLine[]): FeeLine[] => lines.map((line) => ({ ...line }))

/**
 * The lines with the open or overpaid amounts of a proposal. Lines that were lowered get their former amount back, as
 * far as it is paid in advance by now, unless the user has typed another.
 */
const linesWithDue = (lines: readonly FeeLine[], proposed: readonly SettlementLine[]) =>
  lines.flatMap((line) => {
    const due = proposed.find(({ id }) => id === line.id)?.due
    if (!line.lowered || line.amount !== line.realAmount) return { ...line, due }
    const amount = Math.min(line.lowered, due ?? 0)
    return amount ? { ...line, due, amount, realAmount: amount } : []
  })

/** Updates the lines after a new proposal: edited lines stay, untouched ones follow the proposal. */
function updatedLines(lines: readonly FeeLine[], before: readonly SettlementLine[], now: readonly SettlementLine[]) {
  const of = (some: readonly SettlementLine[], { id }: SettlementLine) => some.find((one) => one.id === id)
  const untouched = (line: FeeLine) => {
    const known = !line.lowered && of(before, line)
    return known && decimal(known.amount).eq(decimal(line.amount))
  }
  // a line that returns all that was paid in advance again follows like an untouched one
  const marked = lines.map((line) => (line.lowered === of(before, line)?.due ? { ...line, lowered: undefined } : line))
  return [
    ...linesWithDue(marked, now)
      .filter((line) => of(now, line) || !untouched(line))
      .map((line) => ({ ...line, ...(untouched(line) && { amount: of(now, line)?.amount }) })),
    ...copyLines(now.filter((line) => !of(before, line) && !of(lines, line))),
  ]
}

/** words by side for open, still due, waived and overpaid amounts */
const words = {
  lease: {
    open: '未收',
    due: '仍需收取',
    off: '不再收取',
    ahead: '预收',
    kept: '不退还',
    letOff: '免收其余欠款',
    awaited: (amount: string) => `租客还需支付${amount}元，审核后在“租客结算收付款”中收取。`,
  },
  owner: {
    open: '未付',
    due: '仍需支付',
    off: '不再支付',
    ahead: '预付',
    kept: '不收回',
    letOff: '免付其余欠款',
    awaited: (amount: string) => `还需支付业主${amount}元，审核后在“业主结算收付款”中支付。`,
  },
}

/** Compares the lines of a settlement with the open and overpaid amounts of the contract's bills. */
export function useDebts(side: Side, form: Form) {
  const word = words[side]
  const known = shallowRef<SettlementPresets>({ inItem: [], outItem: [] })
  const [due, back] = side === 'lease' ? (['in', 'out'] as const) : (['out', 'in'] as const)

  /** For each subject of one side: the amount due on bills, its rest after the settlement, and the excess. */
  const settled = (list: typeof due, lines = known.value[`${list}Item`].filter((line) => line.due)) =>
    lines.map(({ id, name, due = 0 }) => {
      const amount = round(form[`${list}FeeItemList`].find((line) => line.id === id)?.amount)
      return { name, due, left: Math.max(0, minus(due, amount)), more: Math.max(0, minus(amount, due)) }
    })
  const total = (list: typeof due) => sum(form[`${list}FeeItemList`].map(({ amount }) => round(amount)))
  const left = computed(() => sum(settled(due).map((line) => line.left)))

  return {
    left,
    letOffTitle: word.letOff,
    /** names of the open or overpaid amount beside lines of income and of expenses */
    hints: side === 'lease' ? [word.open, word.ahead] : [word.ahead, word.open],
    /** totals of open bills and of advance payments */
    rests: computed(() =>
      [
        [`${word.open}账单`, sum(settled(due).map((line) => line.due))] as const,
        [`${word.ahead}款`, sum(settled(back).map((line) => line.due))] as const,
      ].filter(([, amount], index) => !index || amount),
    ),
    /** applies a proposal of the service, the first one or that for another day */
    take(begun: SettlementPresets) {
      const before = known.value
      known.value = begun
      form.inFeeItemList = updatedLines(form.inFeeItemList, before.inItem, begun.inItem)
      form.outFeeItemList = updatedLines(form.outFeeItemList, before.outItem, begun.outItem)
    },
    /** applies a proposal to a settlement that is corrected: its lines stay, and new arrears are added */
    compare(begun: SettlementPresets) {
      known.value = begun
      const stands = (lines: readonly FeeLine[], proposed: readonly SettlementLine[]) => [
        ...linesWithDue(lines, proposed),
        ...copyLines(proposed.filter(({ id, due }) => due && !lines.some((line) => line.id === id))),
      ]
      form.inFeeItemList = stands(form.inFeeItemList, begun.inItem)
      form.outFeeItemList = stands(form.outFeeItemList, begun.outItem)
    },
    /** Notes for the user before submitting: amounts that stay due, are waived or are new. */
    consequences() {
      const { missing = 0, others = [], besides } = known.value
      const awaited = minus(total(due), total(back))
      const kept = sum(settled(back).map((line) => line.left))
      // a typed refund may exceed the advance payment after the end was postponed
      const isBilled = ({ id }: FeeLine) => [...known.value[`${due}Item`], ...others].some((line) => line.id === id)
      const refunds = form[`${back}FeeItemList`].filter(isBilled)
      const beyond = (lines: ReturnType<typeof settled>, what: string) =>
        lines.map(({ name, more }) => more && `${name}比${what}多${showAmount(more)}元。`)
      return [
        left.value && `欠款${showAmount(left.value)}元${form.letOff ? word.off : word.due}。`,
        ...beyond([...settled(due), ...settled(due, others)], `${word.open}账单`),
        ...beyond(settled(back, refunds), `${word.ahead}款`),
        awaited > 0 && word.awaited(showAmount(awaited)),
        missing && `押金${showAmount(missing)}元${word.open}，${word.off}。`,
        kept && `${word.ahead}的${showAmount(kept)}元${word.kept}。`,
        besides,
      ]
        .filter(Boolean)
        .join('')
    },
  }
}
