// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import type { CostGroup } from '../../../src/records/decorationCost'
import { sum } from '../../../src/utils/money'
import { openService } from '../../../tests/service'

type Row = Record<string, any>
const { ask, id, w } = await openService()
/**
 * Taken from an existing bill with a room, so the filter by room below has at least one bill to
 * find.
 */
const room = w.all('RentNovationBill').find(({ fkHousingId }) => fkHousingId)!.fkHousingId

test.each([
  ['bills', 1, leaseBaseApi.getPageListRentNovationBill, 60, 'applyAmount'],
  ['flows', 2, leaseBaseApi.getPageListRentNovationFlow, 40, 'amount'],
] as const)(
  'each figure of decoration %s equals the total of the list behind it',
  (_, dataBelong, list, queryType, amount) => {
    // Everything, one company within a period, and a single room: the figures have to agree under
    // each filter.
    for (const filter of [
      {},
      { fkCompanyId: id('company.main'), staticBegTime: '2026-10-01', staticEndTime: '2026-12-22' },
      { fkHousingId: room },
    ]) {
      // dataBelong switches the figures between bills and flows, and has to fit the list that the
      // test row names.
      const query = { ...filter, staticType: 30, dataBelong }
      const groups: CostGroup[] = ask(leaseBaseApi.getPageStaticNovationByCFIPerson, query)
      // Without this check, an empty answer would skip the loops and the test would pass without
      // comparing anything.
      expect(groups.length).toBeGreaterThan(0)
      for (const { twoTotal, twoTotalOk, twoTotalUn, twoList = [] } of groups) {
        expect(sum([twoTotalOk, twoTotalUn])).toBe(twoTotal)
        // Totals are compared level by level, from group to fee item to payee, so a failure shows
        // where they part.
        expect(sum(twoList.map(({ threeTotal }) => threeTotal))).toBe(twoTotal)
        for (const { threeFeeId: fkFeeItemId, threeTotal, threeList = [] } of twoList) {
          expect(sum(threeList.map((payee) => payee.amount))).toBe(threeTotal)
          for (const { objPersonId: fkPeopleId, amount: figure } of threeList) {
            // Repeats the filter of the figures and narrows it to one fee item and one payee.
            const rows: Row[] = ask(list, { ...query, fkFeeItemId, fkPeopleId, queryType })
            expect(sum(rows.map((row) => row[amount]))).toBe(figure)
          }
        }
      }
    }
  },
)
