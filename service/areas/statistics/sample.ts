/*
 * Fills the sample with tax requests of two companies, from 22 months ago up to the current month.
 * Each is entered through the service with the sample's day set to its due date, and the earlier
 * ones are paid from the company's account straight away. The day is set back to today at the end.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { round } from '../../../src/utils/money'
import type { Sample } from '../../kernel/sample'
import { payRequests } from '../../model/sampleRequests'
import { builtInSubject } from '../../model/subjects'

export const after = ['base', 'expenses']

const taxes: [subject: string, memo: string, rate: number, months: number][] = [
  ['增值税及附加', '增值税及附加', 0.034, 1],
  ['企业所得税', '企业所得税预缴', 0.031, 3],
  ['税费', '印花税、房产税', 0.012, 3],
]

/** Taxes of two years, due on the 15th of the month after. The last ones still wait for approval. */
export function fill(sample: Sample) {
  const { today, world } = sample
  const office = sample.call(leaseApi.addCompanyer, { name: '浦东新区税务局', type: 8 })
  const companies = [
    ['company.main', 'account.main', 1, 1],
    ['company.second', 'account.second', 0.45, 3],
  ] as const
  for (let ago = 22; ago >= 0; ago--) {
    const due = dayjs(today).startOf('month').subtract(ago, 'month').date(15)
    const billDate = due.format('YYYY-MM-DD')
    for (const [company, account, size, least] of companies)
      for (const [name, billMemo, rate, months] of taxes) {
        // The second company has a `least` of 3, so even its monthly tax comes quarterly, on three
        // months of turnover.
        const period = Math.max(months, least)
        // Months count from 0, so a period of 3 leaves January, April, July and October. The
        // current month skips this test and gets every tax.
        if (ago && due.month() % period) continue
        // For the main company's monthly tax 22 months ago, in a January, this is 1 * 1 * 310,000,
        // and 0.034 of it is 10,540.
        const turnover = size * period * (310_000 + 4_150 * (22 - ago) + 9_700 * (due.month() % 4))
        const line = {
          objPersonType: 10,
          objPersonId: office.id,
          objPersonName: office.name,
          fkFeeItemId: builtInSubject(world, name).id,
          fkFeeItemName: name,
          applyAmount: round(turnover * rate),
          billMemo,
        }
        // The 15th of the current month may still lie ahead, so its requests are entered today.
        sample.at(ago ? billDate : today)
        const form = { type: 2, status: 2, billDate, fkCompanyId: sample.id(company), feeFormList: [line] }
        sample.call(leaseBaseApi.addRentOtherBillNew, form)
        // Takes the request that was just added as the last one in the list.
        if (ago) payRequests(sample, [world.all('RentOtherBill').at(-1)!.id], billDate, account)
      }
  }
  sample.at(today)
}
