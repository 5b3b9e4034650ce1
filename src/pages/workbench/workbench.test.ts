/*
 * Checks the tiles and amounts of the workbench: which functions a role brings, where they lead,
 * and what stays on screen when a reload is slow, fails or follows a change of team. To fix the
 * order of events, some answers are promises that the test itself resolves. Failures are set only
 * after a first successful load, so that there is something to keep or to drop.
 */
import { expect, test, vi } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { changeTeam } from '@/features/account/session'
import { pages } from '@/pages'
import { phoneStorage } from '@/platform/storage'
import { readLink } from '@/shell/links'
import { topPage } from '@/shell/stack'
import { allFunctions } from '../../../service/model/people'
import { openApp } from '../../../tests/app'

const workbench = 'pages/workbench/workbench'

test('an employee sees the functions of their role, an administrator all in their groups', async () => {
  const member = await openApp(workbench, {}, { as: 'member' })
  expect(member.screen()).toContain('出租合约')
  expect(member.screen()).not.toContain('流程配置')
  const admin = await openApp(workbench)
  expect(admin.screen()).toMatch(/房源[^]*出租合约[^]*流程配置/)
})

test('a member with a new role also gets the buttons on other pages that it allows', async () => {
  const app = await openApp(workbench, {}, { as: 'member' })
  const { root, sample } = app.service
  const records = root.of(phoneStorage.houseUserInfo!.enterpriseId)
  const role = records.add('Role', { name: '新同事', status: 1, functionIds: ['带看记录'] })
  records.put('EnterpriseEmp', phoneStorage.houseUserInfo!.enterpriseEmpId, { roleIds: [role.id] })
  // Pulls the workbench down first, so that the app learns of the changed role, then looks for 续租
  // on a lease and returns to the workbench for the next call.
  const renewable = async () => {
    await app.pullDown()
    await app.open('/pagesB/rentContarct/detail', { id: sample('lease.main'), showOpt: 2 })
    const shown = app.screen().includes('续租')
    await app.back()
    return shown
  }
  expect(await renewable()).toBe(false)
  // The same role gets another function, without a new login.
  records.put('Role', role.id, { functionIds: ['出租合约'] })
  expect(await renewable()).toBe(true)
})

test('every function of the menu names a page of the app', async () => {
  await openApp(workbench)
  const links = allFunctions().map(({ wxUrl }) => wxUrl)
  // Page paths have no leading slash, hence the `slice(1)`.
  expect(links.filter((link) => !pages.has(readLink(link.slice(1)).path))).toEqual([])
  expect(new Set(links).size).toBe(links.length)
  // A link without a title is fine; one with a title must repeat the name of its function.
  const misnamed = allFunctions().filter(({ name, wxUrl }) => (readLink(wxUrl).query.title ?? name) !== name)
  expect(misnamed).toEqual([])
})

test('a function opens its page with its own query, or shows that it is not available yet', async () => {
  const app = await openApp(workbench)
  // The first has only `url`, which the workbench does not open, although that page exists. In the
  // second, %26 must arrive as an & within the value and not start another parameter.
  const functionList = [
    { id: '1', name: '旧功能', url: '/pages/house/house' },
    { id: '2', name: '说明', wxUrl: '/pages/wxEmpLogin/web-view?url=a%26b' },
  ]
  app.answer(mobileApi.listRoleFunction, { data: [{ typeName: '房源', functionList }] })
  await app.pullDown()
  await app.tap('旧功能')
  expect([app.path, app.screen()]).toEqual([workbench, expect.stringContaining('开发中')])
  await app.tap('说明')
  expect(topPage.value).toMatchObject({ info: { path: 'pages/wxEmpLogin/web-view' }, query: { url: 'a&b' } })
})

test('tiles stay while the menu reloads, and also if that fails', async () => {
  const app = await openApp(workbench)
  let fail: (() => void) | undefined
  app.answer(mobileApi.listRoleFunction, () => new Promise((resolve) => (fail = () => resolve({ code: 500 }))))
  const pulled = app.pullDown()
  // `fail` is set only when the request has reached the service, so this waits for that moment.
  while (!fail) await new Promise((resolve) => setImmediate(resolve))
  // Gives the page a second with the answer still open, in which a loading state would take the
  // place of the tiles.
  await vi.advanceTimersByTimeAsync(1000)
  expect(app.screen()).toContain('出租合约')
  fail()
  await pulled
  expect(app.screen()).toContain('出租合约')
})

test('amounts stay when they cannot be reloaded after the user returns', async () => {
  const app = await openApp(workbench)
  const amount = () => app.screen().match(/应收（元）\s*([\d,.]+)/)![1]
  const known = amount()
  app.answer(newfunctionApi.getListStaticAgreementBillData, { code: 500 })
  await app.tap('出租合约')
  await app.back()
  // An amount of 0.00 would not show whether it was kept or reset, so the known one must differ
  // from it.
  expect([amount(), known === '0.00']).toEqual([known, false])
})

test('the amounts of one month are never shown under the other, whichever answer comes last', async () => {
  const app = await openApp(workbench)
  const answers: ((amountShoundIn: string) => void)[] = []
  // Waits until so many requests have arrived, which fixes their order in `answers`: 0 for the
  // next month, 1 for the current one.
  const asked = async (count: number) => {
    while (answers.length < count) await new Promise((resolve) => setImmediate(resolve))
  }
  app.answer(
    newfunctionApi.getListStaticAgreementBillData,
    () => new Promise((resolve) => answers.push((amountShoundIn) => resolve({ data: { amountShoundIn } }))),
  )
  // Not awaited until both answers are given, because the test holds these back.
  const next = app.tap('下月')
  await asked(1)
  const current = app.tap('本月')
  await asked(2)
  expect(app.screen()).toContain('0.00')
  // Answers in reverse: 111.00 for the current month first, then the late 999.00 for the next,
  // which must not overwrite it.
  answers[1]!('111.00')
  answers[0]!('999.00')
  await Promise.all([next, current])
  expect(app.screen()).toMatch(/截止本月应收（元）\s*111\.00/)
})

test('amounts and tiles of the former team go when those of the new one cannot be loaded', async () => {
  const app = await openApp(workbench)
  await app.open('/pagesA/contactCompany/add') // as from the prompt for users without a team
  await mobileApi.changeEnterprise({ id: app.service.sample('team.second') })
  await changeTeam()
  for (const endpoint of [newfunctionApi.getListStaticAgreementBillData, mobileApi.listRoleFunction])
    app.answer(endpoint, { code: 500 })
  await app.back()
  // The message is expected twice, once for the amounts and once for the tiles.
  expect(app.screen()).toMatch(/本月\s+下月\s+加载失败，点击重试\s+加载失败，点击重试/)
})
