import dayjs from 'dayjs'
import { round } from '../../../src/utils/money'
import type { Sample } from '../../kernel/sample'
import { tax } from './taxes'

export const after = ['base']

/** What the accountant has declared for two years; the last quarter is not paid yet. */
export function fill(sample: Sample) {
  const { today, world } = sample
  const lastQuarter = dayjs(today).startOf('month').subtract(dayjs(today).month() % 3, 'month') // prettier-ignore
  for (let ago = 22; ago > 0; ago--) {
    const month = dayjs(today).startOf('month').subtract(ago, 'month')
    const yearMonth = month.format('YYYY-MM')
    const payDate = month.isBefore(lastQuarter) ? month.add(1, 'month').date(15).format('YYYY-MM-DD') : ''
    for (const [company, size] of [
      ['company.main', 1],
      ['company.second', 0.45],
    ] as const) {
      // prettier-ignore
      const turnover = size * (310_000 + 4_150 * (22 - ago) + 9_700 * (month.month() % 4))
      const add = (type: number, rate: number) =>
        world.add(tax, { fkCompanyId: sample.id(company), type, yearMonth, amount: round(turnover * rate), payDate })
      add(1, 0.056)
      if (month.month() % 3 === 2) add(2, 0.031)
      add(3, 0.0045)
    }
  }
}
