/*
 * Checks that a headline figure on a page equals the sum of the rows it opens. Each case chooses a
 * company if it names one, reads the figure off the screen, taps it and adds up what its pattern
 * captures on the next page.
 */
import { expect, test } from 'vitest'
import { sum } from '@/utils/money'
import { openApp } from '../../../tests/app'

/** A page, the company to choose there, one of its figures, and a pattern for its parts on the page behind it. */
const figures = [
  ['pagesD/bill/receiveBill/batchBill', '恒居商务空间', '本月已收', /\+([\d,.]+)/g],
  ['pagesD/bill/payBill/batchPayBill', '恒居商务空间', '本月已付', /\s-([\d,.]+)/g],
  ['pagesC/bill/propertyBill/index', '恒居商务空间', '本年应付物业费', /2026年\s+([\d,.]+)/g],
  ['pagesC/bill/propertyBill/index', '恒居商务空间', '截止上月未付物业费', /合计\s+([\d,.]+)/g],
  ['pagesC/bill/rentBill/index', '恒居商务空间', '预计下月应付', /￥([\d,.]+)/g],
  ['pagesB/decoration/base/index', '', '装修累计花费', /2026-\d\d\s+[\d,.]+\s+([\d,.]+)/g],
  ['pagesC/paySalary/paySalary', '', '截止本月未发工资', /2026-\d\d\s+([\d,.]+)/g],
] as const

const amountOf = (text = '') => Number(text.replaceAll(',', ''))

test.each(figures)('%s %s: %s opens the rows that it is the total of', async (page, company, figure, amounts) => {
  const app = await openApp(page)
  if (company) {
    await app.tap('请选择所属公司')
    await app.tap(company)
  }
  // One side captures: the amount follows a label in half-width brackets or precedes one in
  // full-width brackets, so `after` is undefined in the second case.
  const [, after, before] = new RegExp(`${figure}\\(元\\)([\\d,.]+)|([\\d,.]+)\\s+${figure}（元）`).exec(app.screen())!
  await app.tap(figure)
  const found = [...app.screen().matchAll(amounts)].map(([, amount]) => amountOf(amount))
  expect(sum(found)).toBe(amountOf(after ?? before))
  expect(found).not.toEqual([])
})
