/*
 * Builds a two-level payment process, saves it and reads it back from the history. A level needs
 * an auditor, and one level is marked as the one that books. The request is checked for its levels
 * and for the absence of an id, after which the saved version opens without a save button.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { openApp } from '../../../tests/app'

test('a payment process needs an auditor for each level and one that books, and is saved as a new version', async () => {
  const app = await openApp('pagesA/dynamicFlow/index')
  await app.tap('付款流水')
  await app.tap('在1级后添加')
  await app.tap('在1级后添加')
  // Two additions to the single level make three, and removing the third leaves the two that
  // totalLevel reports.
  await app.tap('移除3级')
  await app.type('级数名称：', '出纳')
  await app.tap('保 存')
  expect(app.screen()).toContain('请选择1级审核对象')

  // The switches are found by class and clicked directly, so settle has to be awaited before
  // reading them. Turning the second on turns the first off, which later appears as flowFlag 0 and
  // 1.
  const [first, second] = [...document.querySelectorAll<HTMLElement>('.van-switch')]
  second!.click()
  await app.settle()
  expect([first, second].map((one) => one!.getAttribute('aria-checked'))).toEqual(['false', 'true'])

  const people = app.service.root.of(app.service.sample('team.main')).all('EnterpriseEmp')
  const named = (name: string) => people.find((one) => one.name === name)!
  // The same tap serves both levels: once level 1 has its auditor it no longer reads 请选择, so the
  // second round reaches level 2.
  for (const name of ['周敏(13800138001)', '林晓(13800138000)']) {
    await app.tap('审核对象：：请选择')
    await app.tap(name)
    await app.tap('确认')
  }
  await app.tap('抄送对象：：请选择(可多选)')
  await app.tap('赵启航')
  await app.tap('确认选择')
  await app.tap('保 存')
  await app.tap('确定')
  expect(app.request(appApi.addRentProcessObj)).toMatchObject({
    rentProcess: { fkProcessId: '108', totalLevel: 2, name: '付款流水' },
    rentProcessObjList: [
      { levelNum: 1, levelName: '出纳', objId: named('周敏').id, objccName: ['赵启航'], flowFlag: 0 },
      { levelNum: 2, levelName: '2级审核', objId: named('林晓').id, flowFlag: 1 },
    ],
  })
  // An id would point at the existing process; without one it is saved as a new version.
  expect(app.request(appApi.addRentProcessObj).rentProcess).not.toHaveProperty('id')
  expect(app.path).toBe('pagesA/dynamicFlow/index')

  await app.tap('付款流水')
  await app.tap('历史流程')
  expect(app.screen()).toMatch(/流程记录\(\d+\)\s*启用\s*付款流水\s*级数：2/)
  await app.tap('启用')
  expect(app.screen()).toMatch(/出纳[\s\S]*周敏\(13800138001\)[\s\S]*赵启航/)
  expect(app.screen()).not.toContain('保 存')
})
