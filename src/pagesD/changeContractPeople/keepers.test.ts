import { expect, test } from 'vitest'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('contracts of several members can be assigned to one colleague', async () => {
  const app = await openApp('pagesD/batchOpt/index')
  await app.tap('修改维护人员')
  const ticks = () => [...document.querySelectorAll<HTMLElement>('.card [role=checkbox]')]
  ticks()[0]!.click()
  await app.tap('合约类型')
  await app.tap('出租合约')
  await app.tap('确认修改')
  expect(surfaces.toast?.text).toBe('请选择维护人员')
  await app.tap('新维护人员')
  await app.tap('周敏')
  await app.tap('确认修改')
  expect(surfaces.toast?.text).toBe('请至少选择一项合约') // the tick was on a contract of the other kind
  for (const tick of ticks().slice(0, 3)) tick.click()
  await app.tap('确认修改')
  await app.tap('确定')
  const { contractIds, ...body } = app.request(newfunctionApi.adjustEmper)
  const keeper = { fkEnterPriseEmpId: expect.any(String), fkEnterPriseEmpName: '周敏' }
  expect([contractIds.length, body]).toEqual([3, { type: 1, typeName: '出租合约', ...keeper }])
  expect(app.screen()).toMatch(/(维护人员：周敏[^]*){3}/)
})
