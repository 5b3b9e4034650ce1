/*
 * Checks the home page and its team menu: which data survives a failed query, where shortcuts
 * lead, and how a team is changed or left. The app runs against a sample service, in which single
 * endpoints are made to refuse or to give fixed answers. Most changes go through taps on the name
 * of the current team, then on another team or 退出当前团队, then on 确定. Some tests instead edit the
 * records of the service or call `changeTeam` directly, to reach a state that the menu alone would
 * not give.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { changeTeam } from '@/features/account/session'
import { phoneStorage } from '@/platform/storage'
import { dialogs } from '@/shell/dialog'
import { surfaces } from '@/shell/feedback'
import { mountedPages, topPage } from '@/shell/stack'
import { submitOnce } from '@/utils/submissions'
import { sampleLogins } from '../../../service/kernel/sample'
import { joinTeam } from '../../../service/model/membership'
import { openApp } from '../../../tests/app'

/**
 * Must be the name of a team as the menu shows it, since it is tapped by its text.
 */
const other = '云栖商务不动产管理有限公司（试用团队）'
const refusal = { code: 500, msg: '系统繁忙' }

test('a part of the home page that fails leaves the others as they are', async () => {
  const app = await openApp('pages/index/index')
  expect(app.screen()).toContain('您好，林晓')
  expect(app.screen()).toContain('收房租')
  app.answer(mobileApi.listUsuallyFunction, refusal)
  app.answer(leaseApi.getRentHousingAgreementRate, refusal)
  app.answer(leaseApi.listShowNotice, refusal)
  // The one new figure proves that the page did reload; without it, a page that ignored the pull
  // would pass too.
  app.answer(newfunctionApi.getRentHousingStatic, { data: { oneNumVal: 77 } })
  await app.pullDown()
  expect(app.screen()).toMatch(/77\s*总房间数（间）/)
  expect(app.screen()).toContain('收房租')
  expect(app.screen()).toContain('暂无通知')
})

test('figures of the home page stay when a new query fails, unless the team has changed', async () => {
  const app = await openApp('pages/index/index')
  // Takes the rate and the number of rooms from the text on screen, as a pair to compare before
  // and after.
  const figures = () =>
    app
      .screen()
      .match(/出租率\s*(\S+)[^]*?(\d+)\s*总房间数/)
      ?.slice(1)
  const known = figures()
  for (const endpoint of [newfunctionApi.getRentHousingStatic, leaseApi.getRentHousingAgreementRate])
    app.answer(endpoint, refusal)
  // Coming back to the home page makes it query again, which now fails.
  await app.open('/pagesD/contactUs/aboutUs')
  await app.back()
  expect(figures()).toEqual(known)
  await app.open('/pagesD/contactUs/aboutUs')
  // The same refusals now have another result: the kept figures belong to the former team, so a
  // dash and the failure message must replace them.
  await changeTeam()
  await app.back()
  expect(app.screen()).toMatch(/出租率\s*-[^]*加载失败/)
})

test('after a change of team no data of the former one is shown, even if the new queries fail', async () => {
  const app = await openApp('pages/index/index')
  app.answer(newfunctionApi.getRentHousingStatic, { data: { oneNumVal: 77 } })
  app.answer(leaseApi.getRentHousingAgreementRate, { data: [{ usingRate: '92.6%' }] })
  // Opens the workbench so that it is mounted; the last check of this test, that it is gone after
  // the change, depends on it. The return also loads the two figures set above.
  await app.tap('工作台')
  await app.tap('首页')
  expect(app.screen()).toContain('92.6%')

  // With new answers refused, any 77 or 92.6% seen later can only be left over from the former
  // team.
  app.answer(newfunctionApi.getRentHousingStatic, refusal)
  app.answer(leaseApi.getRentHousingAgreementRate, refusal)
  await app.tap('恒居公寓')
  await app.tap(other)
  await app.tap('确定')
  expect(app.screen()).toContain(other)
  expect(app.screen()).not.toMatch(/77|92\.6%/)
  expect(phoneStorage.rentUserInfo?.fkEnterpriseName).toBe(other)
  expect(mountedPages.value.map(({ title }) => title)).not.toContain('工作台')
})

test('after a lost answer the home page shows the team in which the service is', async () => {
  const app = await openApp('pages/index/index')
  // Taps through the menu, lets the answer to the last confirmation get lost, then lets 5 × 10
  // seconds pass for the app to find out where it stands. Returns the first line of the screen,
  // which holds the name of the team.
  const loses = async (...taps: string[]) => {
    for (const text of taps) await app.tap(text)
    await app.unanswered(() => app.tap('确定'))
    for (let times = 0; times < 5; times++) await app.wait(10_000)
    return app.screen().split('\n')[0]
  }
  expect(await loses('恒居公寓', other)).toContain(other)
  // Starts from the team that the first call ended in, so the order of the two calls matters.
  expect(await loses(other, '退出当前团队')).toContain('恒居公寓')
})

test('a refused change of team keeps the current team, and can be tried again', async () => {
  const app = await openApp('pages/index/index')
  app.answer(mobileApi.changeEnterprise, refusal)
  // The second round finds 恒居公寓 only if the refusal left it as the current team, and two requests
  // show that the first attempt does not block another.
  for (let times = 0; times < 2; times++) {
    await app.tap('恒居公寓')
    await app.tap(other)
    await app.tap('确定')
  }
  expect(app.sent.filter(({ name }) => name === 'changeEnterprise')).toHaveLength(2)
})

// In the first case `wxUrl` wins over `url`. In the second there is only `url`, the empty
// `childName` gives way to `typeName` as the title, and its & must not split the query.
test.each([
  [{ wxUrl: '/pagesA/moreFunction/moreFunction?type=2', url: '/pagesD/weather/index' }, { type: '2' }],
  [
    { url: '/pagesA/moreFunction/moreFunction?type=2', childName: '', typeName: '收&支' },
    { type: '2', title: '收&支', timeFlag: '1' },
  ],
])('a shortcut opens the page that the service names: %j', async (link, query) => {
  const app = await openApp('pages/index/index')
  app.answer(mobileApi.listUsuallyFunction, { data: [{ id: '1', name: '快捷', ...link }] })
  await app.pullDown()
  await app.tap('快捷')
  expect([app.path, topPage.value!.query]).toEqual(['pagesA/moreFunction/moreFunction', query])
})

test('a chosen function is shown only in teams where the user may use it', async () => {
  const app = await openApp('pages/index/index', {}, { as: 'member' })
  const team = app.service.root.of(app.service.sample('team.main')!)
  const { id, homeFunctionIds } = team.by('EnterpriseEmp', 'mobile', sampleLogins.member.phone)[0]!
  // The function is put among those the member has chosen, but their role does not get it. Seeing
  // 收房租 below shows that the other chosen ones did load.
  team.put('EnterpriseEmp', id, { homeFunctionIds: ['流程配置', ...homeFunctionIds] })
  await app.pullDown()
  expect(app.screen()).toContain('收房租')
  expect(app.screen()).not.toContain('流程配置')
})

test('the founder leaves a team with a code, and only after confirming the question of the service', async () => {
  const app = await openApp('pages/index/index')
  const question = '团队还有未结清的账单，确认解散?'
  // Asks back until a request brings `confirmRemove`, and only then reports success.
  app.answer(mobileApi.contactCancel, ({ confirmRemove }) => ({ data: { retId: confirmRemove ? '-1' : question } }))
  await app.tap('恒居公寓')
  await app.tap('退出当前团队')
  await app.type('请输入验证码', '123456')
  await app.tap('提 交')
  await app.tap('确定')
  // The service has only asked its question so far, so the form must still be open.
  expect(app.screen()).toContain('提 交')
  await app.tap('确定')
  // The second request carries the text of the question as its confirmation and no longer the
  // code.
  expect(app.sent.filter(({ name }) => name === 'contactCancel').map(({ body }) => body)).toEqual([
    { id: app.service.sample('team.main'), smdCode: '123456' },
    { id: app.service.sample('team.main'), confirmRemove: question },
  ])
  expect(app.screen()).not.toContain('提 交')
  expect(app.screen()).toContain('加入团队')
})

test('a team cannot be changed or left while a form is being sent, which the other one would store', async () => {
  const app = await openApp('pages/index/index', {}, { as: 'member' })
  const { root, sample } = app.service
  const [user] = root.by('User', 'phone', sampleLogins.member.phone)
  // Gives the member a second team directly in the service, as there would be no other to change
  // to.
  root.store.transaction(() => joinTeam(root, user!, sample('team.second')))
  // `arrive` becomes the `resolve` of the pending submission, which therefore stays unfinished
  // until the test calls it.
  let arrive = () => {}
  const sent = submitOnce(() => new Promise<void>((resolve) => (arrive = resolve)))
  for (const text of [root.get('Enterprise', sample('team.second'))!.fullName, '退出当前团队']) {
    // Cleared in each round, or the message of the first would satisfy the check of the second.
    surfaces.toast = undefined
    for (const tap of ['恒居公寓', text]) await app.tap(tap)
    // The empty list of dialogs shows that the user is stopped before any question to confirm.
    expect([surfaces.toast, dialogs]).toMatchObject([{ text: '上一次提交尚未完成，请稍后再切换团队' }, []])
  }
  arrive()
  await sent
  for (const tap of ['恒居公寓', '退出当前团队']) await app.tap(tap)
  expect(app.screen()).toContain('您将不属于这个团队')
})

test('leaving right after a change of team applies to the new team', async () => {
  const app = await openApp('pages/index/index')
  const { root, sample } = app.service
  const [user] = root.by('User', 'phone', sampleLogins.admin.phone)
  root.store.transaction(() => joinTeam(root, user!, sample('team.second')))
  await app.tap('恒居公寓')
  // The user made the former team but only joined this one. If the app went by what it knew of the
  // former team, it would ask for a code, as for dissolving it.
  app.answer(mobileApi.contactDetail, { code: 500, msg: '系统处理失败' }) // not known yet
  await app.tap(root.get('Enterprise', sample('team.second'))!.fullName)
  await app.tap('确定')
  await app.tap(root.get('Enterprise', sample('team.second'))!.fullName)
  await app.tap('退出当前团队')
  expect(app.screen()).not.toContain('请输入验证码')
  expect(app.screen()).toContain('您将不属于这个团队')
})
