/*
 * Checks when a form that was left comes back with its input, and when it has to begin empty. Most
 * tests fill a form, leave it through a closed page, an ended session or a missing answer, then
 * open it again and look at the screen. What decides is who is signed in, the team, the time that
 * has passed and whether the form was answered. The last test loads the module a second time to
 * act as another tab.
 */
import { expect, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { mobileApi } from '@/api/mobileApi'
import { sampleLogins, samplePassword } from '../../service/kernel/sample'
import { changeTeam } from '@/features/account/session'
import { surfaces } from '@/shell/feedback'
import { footerKey, pageKey } from '@/shell/page'
import { callOn, relaunch, topPage } from '@/shell/stack'
import { end, openApp } from '../../tests/app'
import { keepTyped } from './useKeptInput'

test.each([
  ['admin', '滨江仓'],
  ['member', '请输入仓库名称'],
] as const)('a form closed by the end of a session: when %s signs in, it shows %s', async (next, name) => {
  const app = await openApp('pagesA/stockManager/add')
  await app.type('名称', '滨江仓')
  // This answer ends the session, which leads to the login page while the form is still unsaved.
  app.answer(mobileApi.addStock, { code: 555 })
  await app.tap('提 交')
  await app.tap('确定')
  await app.wait(2000)
  expect(app.path).toBe('pagesA/login/appLogin')

  await app.tap('我已阅读并同意')
  await app.type('请输入手机号', sampleLogins[next].phone)
  await app.type('请输入密码', `${samplePassword}\n`)
  await app.wait(1000)
  // Opened twice, as kept input is given back only once: the second time, `admin` sees the empty
  // field too.
  for (const shown of [name, '请输入仓库名称']) {
    await app.open('/pagesA/stockManager/add')
    expect(app.screen()).toContain(shown)
    await app.back()
  }
})

test('an unanswered form of one team is not offered in another one', async () => {
  const app = await openApp('pagesA/stockManager/stockManager')
  const add = async () => {
    await app.type('名称', '滨江仓')
    for (const text of ['提 交', '确定']) await app.tap(text)
  }
  await app.tap('新增仓库')
  await app.unanswered(add)
  await app.back()
  // The team is changed at the service first, then the session of the app follows.
  await mobileApi.changeEnterprise({ id: app.service.sample('team.second') })
  await changeTeam()
  await app.pullDown()
  await app.tap('新增仓库')
  expect(app.screen()).toContain('请输入仓库名称')
  // The same input, sent in the second team, has to be saved as a record of its own.
  await add()
  expect(app.screen()).toContain('滨江仓')
})

// Input that was never sent is gone the next day. Sent without an answer, it is still offered
// after 6 days, with a note about the day it was sent, but no longer after 8.
test.each([
  ['2026-12-23', false, '请输入仓库名称'],
  ['2026-12-28', true, '2026-12-22的提交没有收到回复'],
  ['2026-12-30', true, '请输入仓库名称'],
])('on %s, the form of a new record of 22 December, without an answer: %s, shows %s', async (day, isSent, shown) => {
  const app = await openApp('pagesA/stockManager/stockManager')
  await app.tap('新增仓库')
  await app.type('名称', '滨江仓')
  if (isSent)
    await app.unanswered(async () => {
      for (const text of ['提 交', '确定']) await app.tap(text)
    })
  await end(app.back)
  // The clock moves only after the form is closed, so its input is kept under the earlier day.
  vi.setSystemTime(`${day}T09:00:00`)
  await app.tap('新增仓库')
  expect(app.screen()).toContain(shown)
})

const company = { id: '7', name: '恒居短租' }
// Each row has a page, the query that presets it, the offer that takes a choice, and the choice.
// Without an offer, the name is typed instead.
test.each([
  [
    '/pagesB/manager/fundAccountManager/add',
    { fkCompanyId: '1', fkCompanyName: '恒居' },
    'selectCompanyResult',
    company,
  ],
  ['/pagesB/manager/filialeManager/add', { type: 1 }, 'selectBankResult', company.name],
  ['/pagesB/manager/filialeManager/addPeople', { id: '1', name: '恒居' }, undefined, ''],
] as const)(
  '%s: the user’s earlier choice is restored in place of the page’s preset',
  async (page, query, offer, choice) => {
    const app = await openApp('pagesB/select/selectBank')
    await app.open(page, query)
    // Hands the choice to the open form just as a selection page would.
    if (offer) callOn(topPage.value!, offer, choice)
    else await app.type('账户名称', company.name)
    await end(app.back)
    // The same query presets the form again, so the kept choice has to win over it.
    await app.open(page, query)
    expect(app.screen()).toContain(company.name)
  },
)

test.each(['that failed to upload', 'still being uploaded'])(
  'a form that comes back without a picture %s says so, but not the form above it',
  async (when) => {
    const list = 'pagesA/stockManager/stockManager'
    const [below, above] = ['/pagesB/tranDeposit/add', '/pagesA/stockManager/add']
    const app = await openApp(list)
    await app.open(below)
    app.answer({ method: 'POST', path: '/api/upload/uploadPic' }, async () => {
      // Closes the form before the upload is answered, so the picture is lost on its way.
      if (when === 'still being uploaded') await end(() => relaunch(list))
      return { code: 500 }
    })
    await app.tap('添加图片')
    await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
    if (when === 'that failed to upload') {
      // A second form is opened on top and both are closed at once. Only the lower one has lost a
      // picture, so only that one may say so.
      await app.open(above)
      await end(() => relaunch(list))
    }

    const told = []
    // The lower form is opened twice, since the message may appear only the first time.
    for (const path of [above, below, below]) {
      // Cleared each time, or a message of the form before would be counted again.
      surfaces.toast = undefined
      await app.open(path)
      told.push(surfaces.toast)
      await app.back()
    }
    expect(told).toEqual([undefined, { text: '有图片或视频未上传成功，请重新添加', success: false }, undefined])
  },
)

test.each([false, true])(
  'a form that one tab saves comes back in another only if it was unanswered when that one started: %s',
  async (isUnanswered) => {
    const app = await openApp('pagesA/stockManager/add')
    const page = topPage.value!
    const save = async () => {
      for (const text of ['提 交', '确定']) await app.tap(text)
    }
    await app.type('名称', '滨江仓')
    if (isUnanswered) await app.unanswered(save)
    // Stores the input before the other tab starts, so that it can find it there.
    keepTyped()
    // The query makes this a new instance of the module with its own state, as in another tab. It
    // differs between the two cases, or the second would get the instance of the first.
    const other: typeof import('./useKeptInput') = await import(/* @vite-ignore */ `./useKeptInput?${isUnanswered}`)
    // Comes after the import, so the other tab has already started when this one saves.
    await save()

    let typed: object | undefined
    const setup = () => void (typed = other.useKeptInput(() => ({})))
    const tab = createApp({ setup, render: () => null })
    // There is no page of the app around this component, so the page and the footer are provided
    // by hand.
    tab.provide(pageKey, page).provide(footerKey, ref(null)).mount(document.createElement('div'))
    tab.unmount()
    // `JSON.stringify(undefined)` gives no string to search in, hence the empty text when nothing
    // came back.
    expect(JSON.stringify(typed ?? '').includes('滨江仓')).toBe(isUnanswered)
  },
)
