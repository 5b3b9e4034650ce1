/*
 * Checks the list of colleagues: search, calls, reloading and folding. The tests read the screen
 * after real taps, while `dial` is replaced by a spy so that nothing is called.
 */
import { expect, test, vi } from 'vitest'
import { loginApi } from '@/api/loginApi'
import { mobileApi } from '@/api/mobileApi'
import { changeTeam } from '@/features/account/session'
import * as calls from '@/platform/calls'
import { openApp } from '../../../tests/app'

test('people can be found by name or number, and called by a tap on the number', async () => {
  const call = vi.spyOn(calls, 'dial').mockReturnValue()
  const app = await openApp('pages/schedule/schedule')
  expect(app.screen()).toMatch(/恒居公寓[^]*租赁部（3）[^]*陈嘉禾/)
  await app.type('请输入关键字搜索', '赵启航\n')
  expect(app.request(loginApi.getCompanyUserListNew)).toEqual({ type: 1, typeQuery: 1, userName: '赵启航' })
  expect(app.screen()).not.toContain('陈嘉禾')
  await app.tap('赵启航')
  // A tap on the name must not call, only one on the number.
  expect(call).not.toHaveBeenCalled()
  await app.tap('(13700137006)')
  expect(call).toHaveBeenCalledWith('13700137006')
  await app.tap('清空')
  expect(app.screen()).toContain('陈嘉禾')
})

test('numbers stay when they cannot be reloaded, but not those of a former team', async () => {
  const app = await openApp('pages/schedule/schedule')
  app.answer(loginApi.getCompanyUserListNew, { code: 500 })
  await app.pullDown()
  expect(app.screen()).toContain('(13700137006)')
  // The service is moved first and the app told after it. The refusal set above still holds, so
  // the list cannot be replaced and has to be dropped.
  await mobileApi.changeEnterprise({ id: app.service.sample('team.second') })
  await changeTeam()
  await app.pullDown()
  expect(app.screen()).not.toContain('(13700137006)')
})

test('two companies with the same name can be folded separately', async () => {
  const app = await openApp('pages/schedule/schedule')
  // Both companies share their name and differ only in their one employee.
  const person = (name: string) => ({ fkCompanyName: '恒居', departmentList: [], empList: [{ id: name, name }] })
  app.answer(loginApi.getCompanyUserListNew, { data: [person('甲某'), person('乙某')] })
  // Vue warns on the console about duplicate keys in a list, which would happen if the name alone
  // were the key.
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  await app.pullDown()
  expect(warn).not.toHaveBeenCalled()
  // Clicks the first heading by its class, as the name would fit both.
  document.querySelector<HTMLElement>('.company')!.click()
  await app.wait(0)
  expect([app.screen().includes('甲某'), app.screen().includes('乙某')]).toEqual([false, true])
})
