// @vitest-environment node
import { expect, test } from 'vitest'
import { period } from './period'

// With today as 2026-12-22, `timeType` 2 means three months and ignores the left-over `startTime`.
// `dateRangeType` 3 means six: December has index 11, 11 % 6 = 5, so the half begins five months
// earlier, in July.
test.each([
  [{}, undefined],
  [{ timeType: 2, startTime: '2020-01-01' }, ['2026-10-01', '2026-12-31']],
  [{ timeType: 4, startTime: '2026-02-03', endTime: '2026-02-05' }, ['2026-02-03', '2026-02-05']],
  [{ dateRangeType: 3 }, ['2026-07-01', '2026-12-31']],
  [{ dateRangeType: 4, staticType: 30, staticParam: 2025 }, ['2025-01-01', '2025-12-31']],
  [{ dateRangeType: 5, yearMonthVal: '2026-02', staticBegTime: '2026-12-01' }, ['2026-02-01', '2026-02-28']],
  [{ staticType: 11, staticParam: 2025 }, ['2025-01-01', '2025-12-31']],
  [{ staticType: 90, staticDateStr: '2026-03-04' }, ['2026-03-04', '2026-03-04']],
  [{ billYear: 2026, billQuarter: 1 }, ['2026-01-01', '2026-03-31']],
])('the query %j covers the period %j', (query, days) => expect(period('2026-12-22', query)).toEqual(days))
