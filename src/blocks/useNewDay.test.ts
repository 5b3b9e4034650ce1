import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { openApp } from '../../tests/app'

test.each([
  ['pages/index/index', newfunctionApi.getRentHousingStatic, '2029/01/01'],
  ['pages/workbench/workbench', newfunctionApi.getListStaticAgreementBillData, '本月'],
  ['pagesB/pannel/index', leaseApi.getShowPannelStatic, '本月'],
  ['pagesC/statistics/subject/index', appApi.statisticsFlowin, '本月'],
  ['pagesC/statistics/borrow/index', leaseBaseApi.getRentLendStaticByObjPerson, '2029-01-01 至 2029-01-01'],
  ['pagesB/manager/projectManager/projectManager', leaseApi.listProject, '新增'],
])('%s reloads when the app becomes visible on another day, but only once', async (path, endpoint, shown) => {
  // the sample data of this day has contracts over a leap day
  const app = await openApp(path, {}, { today: '2028-12-31' })
  const asked = async () => {
    const before = app.sent.length
    document.dispatchEvent(new Event('visibilitychange'))
    await app.wait(0)
    return app.sent.slice(before).filter((one) => one.path === endpoint.path).length
  }
  expect(await asked()).toBe(0)
  vi.setSystemTime('2029-01-01T08:00:00')
  expect([await asked(), await asked()]).toEqual([1, 0])
  expect(app.screen()).toContain(shown)
})

test('the profit of the shareholders follows the new year, also when the page is only pulled down', async () => {
  const app = await openApp('pagesC/statistics/shareholder/index', {}, { today: '2028-12-31' })
  await app.tap('全年')
  const year = () => app.request(newfunctionApi.getFlowByTypeTwoThree).staticParam
  vi.setSystemTime('2029-01-01T08:00:00')
  document.dispatchEvent(new Event('visibilitychange'))
  await app.wait(0)
  expect(year()).toBe(2029)
  vi.setSystemTime('2030-01-01T00:01:00')
  await app.pullDown()
  expect(year()).toBe(2030)
})
