// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { openService } from '../../../tests/service'

test('a report goes from hand to hand once; records of repairs are no part of its queue or sums', async () => {
  const { answer, ask, id } = await openService()
  const fkHousingId = id('room.let')
  const figures = () => ask(appApi.getRentRepairReportNum)
  const before = figures()
  const { msg, data } = answer(appApi.addRepair, { fkHousingId, faultDescription: '漏水' })
  expect(msg).toBe('报修成功')
  const reqId = data.id
  const inTab = (status: number | string) =>
    ask(appApi.getRentRepairReport, { status }).some((report: { id: string }) => report.id === reqId)
  expect([inTab(0), inTab(1), inTab(2), inTab('1')]).toEqual([true, false, false, false])
  expect(answer(appApi.updateRentRepairReportTozero, { reqId }).code).toBe(500)
  ask(appApi.updateRentRepairReportToMai, { reqId, miName: '葛师傅' })
  expect(inTab(1)).toBe(true)
  ask(appApi.updateRentRepairReportTozero, { reqId, money: '80.5' })
  expect(answer(appApi.updateRentRepairReportTozero, { reqId, money: '80.5' }).code).toBe(500)
  expect(inTab(2)).toBe(true)

  const lines = [
    { id: '1', name: '水电', money: '100' },
    { id: '2', name: '门锁', money: '' },
  ]
  const record = ask(appApi.addRentRepairReport, { fkHousingId, rentWarrantyCategoryList: lines, moneyTotal: 7 })
  const shown = ask(appApi.getRentRepairReport, { status: '1', homeId: fkHousingId })
  expect(shown).toMatchObject([{ id: record.id, moneyTotal: 100, warrantyCategoryName: '水电、门锁' }])
  expect(figures()).toEqual({ ...before, processed: before.processed + 1, money: before.money + 80.5 })
})
