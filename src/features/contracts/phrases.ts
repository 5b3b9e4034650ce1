import type { Contract } from '@/records/contract'
import { addDays, hasIncrease } from '@/records/term'

/** A row of a contract's terms. */
export interface Term {
  title: string
  text?: string | number
  tone?: 'red'
  /** opens the page of the record that it names */
  open?: () => void
}

export const term = (title: string, text?: string | number | null): Term => ({ title, text: text ?? '' })

export const durationTerm = ({ begDate, endDate }: Contract) => term('租期', begDate && `${begDate} ~ ${endDate}`)

/** The rows of the rent increases, if the contract is long enough for any. */
export function increaseTerms(contract: Contract): Term[] {
  if (!hasIncrease(contract)) return []
  const { increaseStartYearNum, increaseIntervalYearNum, increaseConfigType } = contract
  const byShare = Number(increaseConfigType) === 1
  const rise = Number((byShare ? contract.increaseConfigPercentage : contract.increaseConfigAmount) ?? 0)
  if (!rise) return [term('递增涨幅', '不递增')]
  const size = byShare ? `按比例，上期金额${rise}%，递增` : `按固定金额${rise}元，递增`
  return [
    term('开始递增年数', `起租日，第${increaseStartYearNum || 2}年`),
    term('递增间隔年数', `开始递增年份起，每${increaseIntervalYearNum || 0}年递增一次`),
    term('递增涨幅', size),
  ]
}

/** The first day of the bills, if that isn't the contract's first day. */
export function billStartTerms({ begDate, begDateAfterDayNum }: Contract): Term[] {
  const days = Number(begDateAfterDayNum)
  return days ? [term('账单起始日', addDays(begDate, days))] : []
}

const earlierOrLater = (code: unknown) => (Number(code) === 1 ? '提前' : '延后')

export function payDayTerm(contract: Contract) {
  const { payConfigValDayType, payConfigValDay, payConfigValMonthType, payConfigValMonth, payConfigFixedDay } = contract
  const rule =
    Number(contract.payConfigType) === 1
      ? `${earlierOrLater(payConfigValDayType)}${payConfigValDay || 0}天`
      : `${earlierOrLater(payConfigValMonthType)}${payConfigValMonth || 0}月${payConfigFixedDay || 0}号`
  return term('付租日', `每期账单日${rule}`)
}
