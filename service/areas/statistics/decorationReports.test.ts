// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { openService } from '../../../tests/service'

type Row = Record<string, any>
/**
 * Used by the first test. The second opens a service of its own, because it compares costs before
 * and after a split.
 */
const { ask, id, w, does } = await openService()
const total = (rows: Row[], field: string) => sum(rows.map((row) => row[field]))

test('all decoration reports add up to the totals above the bills, also after a refused rest', () => {
  const half = w.all('RentNovationBill').find(({ status, applyAmount }) => status === 2 && applyAmount === 5600)!
  // Has to come before the reports are requested, so that both rounds of the loop include the
  // refused bill.
  does(() => w.put('RentNovationBill', half.id, { status: 4 }))

  for (const fkCompanyId of ['', id('company.main')]) {
    const { staticAmountVal: unpaid, financeAmount: paid } = ask(appApi.costStatistics, { fkCompanyId })
    // The figures above the bills have no field for the whole cost, so it is derived here and then
    // expected of the other reports.
    const due = sum([unpaid, paid])
    // Without an unpaid part, the comparisons of unpaid amounts below could pass with zeros.
    expect(unpaid).toBeGreaterThan(0)

    const months = ask(appApi.accumulate, { fkCompanyId, year: 2026 })
    expect(['applyAmount', 'financeAmount', 'staticAmountVal'].map((field) => total(months, field))).toEqual([due, paid, unpaid]) // prettier-ignore

    const year = { fkCompanyId, timeType: 3 }
    expect(ask(appApi.costAnalysis, year)).toMatchObject({
      totalApplyAmount: due,
      totalFinanceAmount: paid,
      totalNotFinanceAmount: unpaid,
    })
    const groups = ask(leaseBaseApi.getPageStaticNovationByCFIPerson, year)
    expect([total(groups, 'twoTotal'), total(groups, 'twoTotalUn')]).toEqual([due, unpaid])
    // The ranking leaves out payees who were paid nothing, which doesn't change the sum.
    expect(total(ask(appApi.novationByObjRanking, year), 'financeAmount')).toBe(paid)
    for (const groupType of [1, 2, 3]) {
      expect(total(ask(appApi.fanChart, { ...year, groupType }), 'staticAmountVal')).toBe(due)
      // This chart returns the unpaid amounts in `financeAmount`, hence the comparison with
      // `unpaid`.
      expect(total(ask(appApi.notPayFanChart, { ...year, groupType }), 'financeAmount')).toBe(unpaid)
    }

    // The details of a building are its payees for 10 and its rooms for 20. The totals have to be
    // the same for both.
    for (const queryType of [10, 20]) {
      const report = ask(workOvertimeApi.getNovationBillAll, { fkCompanyId, yearMonth: 2026, queryType })
      // The years run from the oldest to the requested one, so 2026 is the last.
      expect(report.retListOne.at(-1)).toEqual({ year: 2026, yearTotal: due, yearPayTotal: paid, yearNotPayTotal: unpaid }) // prettier-ignore
      expect(total(report.retListThree, 'amount')).toBe(due)
      for (const { totalAmount, totalAmountNotPay, detailList } of report.retListfour)
        expect([total(detailList, 'amount'), total(detailList, 'totalObjNotPay')]).toEqual([totalAmount, totalAmountNotPay]) // prettier-ignore
    }
  }
})

test('the cost of a payment without a room moves to the rooms that it is divided over', async () => {
  const { ask, w } = await openService()
  // Takes one room from each building, so that the first two rooms are sure to be in different
  // buildings.
  const rooms = groupBy(w.by('RentHousing', 'type', 2), ({ fkBuildingId }) => fkBuildingId).map(([room]) => room!)
  const [fkBuildId, other] = rooms.map(({ fkBuildingId }) => fkBuildingId)
  const costs = (query: object = {}) => {
    const { retListThree } = ask(workOvertimeApi.getNovationBillAll, { yearMonth: 2026, queryType: 10, ...query })
    // The report has names instead of ids, so a building is found by its name. One without costs
    // has no row and counts as 0.
    const of = (id?: string) => {
      const name = w.get('RentBuilding', id)?.name ?? '未关联房源'
      return retListThree.find(({ build }: Row) => build === name)?.amount ?? 0
    }
    return { all: total(retListThree, 'amount'), one: of(fkBuildId), other: of(other), none: of('') }
  }
  const before = costs()
  // The expected figures take the whole payment from the costs without a room, so this has to be a
  // payment that isn't tied to one yet.
  const [flow] = ask(leaseBaseApi.getPageListRentNovationFlow, { queryType: 30 })
  ask(leaseBaseApi.splitRentNovationFlow, { id: flow.id, fkHousingIds: rooms.slice(0, 2).map(({ id }) => id) })
  const { planAmount } = w.need('Payment', flow.id)
  // A payment of 1000 adds 500 to each building and takes 1000 from the costs without a room,
  // while the total stays the same.
  const after = {
    all: before.all,
    one: sum([before.one, planAmount / 2]),
    other: sum([before.other, planAmount / 2]),
    none: sum([before.none, -planAmount]),
  }
  expect(costs()).toEqual(after)
  // Filtered by the first building, the split bill counts with its half there, and the other half
  // doesn't slip into the total.
  expect(costs({ fkBuildId })).toEqual({ all: after.one, one: after.one, other: 0, none: 0 })
})
