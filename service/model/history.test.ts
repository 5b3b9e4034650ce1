/*
 * Checks that reports of past months stay the same when the records behind them change. The test
 * collects figures and names through the API, then moves rooms and an employee to another company,
 * deletes a room and hands one keeper's data to another, and collects everything again. Both
 * rounds have to be equal, while the lease itself has to show its new values.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { openService } from '../../tests/service'
import { asOf } from './history'

test('past months keep the rooms, leases and staff of their time when those change later', async () => {
  const { ask, id, w } = await openService()
  const [main, second] = ['company.main', 'company.second'].map(id)
  const months = ['2026-10', '2026-11']
  // A function, so that the same queries run before and after the changes. Yearly lists are cut to
  // their first eleven entries, since changes count from today and may show in the current month.
  const past = () => ({
    rents: [main, second].map((fkCompanyId) =>
      ask(workOvertimeApi.operateGraph, { yearMonth: 2026, fkCompanyId }).map(({ list }: any) => list.slice(0, 11)),
    ),
    buildings: ask(appApi.getRentAmoutBySizeRate, { yearMonth: 2026 }).map(({ list }: any) => list.slice(0, 11)),
    occupancy: [main, second, ''].map((fkCompanyId) =>
      ask(appApi.getRentHousingAgreementRate, { yearMonth: 2026, fkCompanyId }).slice(0, 11),
    ),
    areas: ask(mobileApi.getStaticHouseSize, { staticYear: 2026, fkCompanyId: main }).dataList.slice(0, 11),
    signings: months.map((yearMonth) => ask(appApi.statisticsCountAndPersonByCompany, { yearMonth })),
    clients: months.map((yearMonth) => ask(appApi.detailForTenant, { yearMonth }).map(({ name }: any) => name)),
    authors: [
      ...ask(appApi.detailAllBill, { pageSize: 2000 }).map(({ createBy }: any) => createBy),
      ...ask(newfunctionApi.getShowPannelStaticAgreementBillNew, { pageSize: 2000 }).dataList.map(
        ({ createName }: any) => createName,
      ),
    ],
    staff: ask(leaseBaseApi.getListEmpByYearMonth, { yearMonthVal: '2026-11', fkCompanyId: main }).length,
  })
  const before = past()

  const lease = w.need('RentAgreement', id('lease.main'))
  const ids = lease.housingFormList.map(({ fkHousingId }: any) => fkHousingId)
  ask(mobileApi.saveBatchAdjustHouse, { ids, fromFkCompanyId: main, toFkCompanyId: second, adjustPic: 'a.png' })
  // Chosen after the move, so that it comes from the rooms `main` still offers.
  const vacant = ask(leaseApi.listOptionHouseList, { optionUseFlag: 1, fkCompanyId: main })[0]
  ask(newfunctionApi.delectHouse, { reqId: vacant.id })
  const [keeper, heir] = [lease.fkDefEmpId, id('staff.finance')]
  ask(newfunctionApi.empdataToOtheremp, { fkEmpIdsource: keeper, fkEmpIdTraget: heir })
  const person = w.all('EnterpriseEmp').find(({ fkCompanyId, status }) => fkCompanyId === main && status === 1)!
  ask(roleShiftApi.editEmp, { ...person, fkCompanyId: second })

  // Proves that the move and the handover reached the lease; without them, equal reports would say
  // nothing.
  expect(w.need('RentAgreement', lease.id)).toMatchObject({ fkCompanyId: second, fkDefEmpId: heir })
  expect(past()).toEqual(before)
  // Former values kept until today no longer apply today, since `asOf` takes only those whose
  // `until` is later than the day asked for.
  expect(asOf(w.need('RentAgreement', lease.id), w.today).fkCompanyId).toBe(second)
})
