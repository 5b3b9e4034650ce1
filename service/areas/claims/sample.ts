/*
 * Fills the sample data with five claims, filed through the same API method that users call, each
 * on its own day in the past. The two older than 30 days are paid two days after they were filed.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'
import { payRequests } from '../../model/sampleRequests'

export const after = ['base']

const claims: [daysAgo: number, amount: string, memo: string][] = [
  [63, '1280', '赴杭州考察项目，高铁票两张、住宿一晚'],
  [41, '86.5', '东城国际广场钥匙配制'],
  [20, '362', '业主答谢礼品'],
  [6, '58', '带看打车，徐家汇至梧桐里'],
  [1, '219.9', '样板间软装补充：抱枕、挂画、绿植，发票已附'],
]

export function fill(sample: Sample) {
  const { world, today } = sample
  const company = world.need('RentCompany', sample.id('company.main'))
  for (const [daysAgo, applyAmounts, memo] of claims) {
    const day = addDays(today, -daysAgo)
    sample.at(day)
    const claim = { fkCompanyId: company.id, fkCompanyName: company.name, applyAmounts, memo }
    sample.call(mobileApi.addExpense, { ...claim, applyTime: `${day} 18:20:00` })
    // `at(-1)` relies on the claim just filed being the last bill, so nothing may add another in
    // between.
    if (daysAgo > 30) payRequests(sample, [world.all('RentOtherBill').at(-1)!.id], addDays(day, 2))
  }
  // The loop has moved the sample's day into the past, so it is set back.
  sample.at(today)
}
