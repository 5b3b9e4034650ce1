/*
 * Steps back one period on two statistics pages, so the current one leaves the screen, then
 * expects a tap on its tab to restore it.
 */
import { expect, test } from 'vitest'
import { openApp } from '../../../tests/app'

test.each([
  ['signAmount/index', '按年', '2026年'],
  ['enterpriseStatistics/groupCharts', '按月', '2026年12月'],
])('a second tap on the tab of a period shows the current one again: %s', async (page, tab, now) => {
  const app = await openApp(`pagesD/statistics/${page}`)
  await app.tap('上一个')
  expect(app.screen()).not.toContain(now)
  await app.tap(tab)
  expect(app.screen()).toContain(now)
})
