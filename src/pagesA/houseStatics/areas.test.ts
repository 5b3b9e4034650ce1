/*
 * Checks that the company filter on the housing statistics redraws the chart and leaves the table
 * alone. Both are read as text before and after the choice.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { openApp } from '../../../tests/app'

test('a chosen company changes the chart, but not the table', async () => {
  const app = await openApp('pagesA/houseStatics/index')
  expect(app.request(mobileApi.getStaticHouseSize)).toEqual({ staticYear: '2026', fkCompanyName: '所属公司' })
  const table = () => document.querySelector('.data-table')!.textContent
  const before = table()
  expect(before).toContain('11795.50')
  const drawn = () => document.querySelector('.chart svg')!.textContent
  const whole = drawn()
  expect(whole).toContain('2026-10')
  await app.tap('所属公司')
  await app.tap('恒居商务空间运营（上海）有限公司')
  // A changed chart by itself would not prove the rule, so the table is compared with its earlier
  // text too.
  expect([drawn() === whole, table()]).toEqual([false, before])
})
