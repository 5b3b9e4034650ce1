/*
 * Covers how a user gets into and out of an account: signing in, choosing a server, trying the
 * app, registering, resetting a password and changing it. Results are read from the screen, from
 * phoneStorage, where the session is kept, and from the service, which holds codes and sessions.
 * Pages that move on after success do so with a delay, hence the waits of 1000 before the path is
 * checked. The agreement has to be accepted before a login is sent.
 */
import { expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { loginApi } from '@/api/loginApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { phoneStorage } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import { topPage } from '@/shell/stack'
import { passwordRule } from '@/utils/common'
import { guestAppAddress, config } from '@/utils/config'
import { hasManagerOwnRight } from '@/utils/session'
import { sampleLogins, samplePassword } from '../../../service/kernel/sample'
import { openApp } from '../../../tests/app'

const { phone } = sampleLogins.admin
const newPhone = '13912345678'

type App = Awaited<ReturnType<typeof openApp>>
/**
 * With as set to null there is no signed-in user; leaving it out, as some tests do, starts with an
 * administrator's rights.
 */
const openLogin = () => openApp('pagesA/login/appLogin', {}, { as: null })
/**
 * Reads the code from the service's records, since the app's screen just says where it is
 * displayed. Throws if none was requested for the number.
 */
const codeFor = (app: App, phone: string) => app.service.root.by('Code', 'phone', phone)[0]!.code

async function signIn(app: App, number: string, password: string) {
  await app.type('请输入手机号', number)
  // The line break at the end submits the form like the enter key, so no tap on the login button
  // is needed.
  await app.type('请输入密码', `${password}\n`)
  await app.wait(1000)
}

test.each([
  [null, 'pagesA/login/appLogin'],
  ['admin', 'pages/index/index'],
] as const)('the app starts for %s at %s', async (as, page) => {
  const app = await openApp('pages/wxEmpLogin/waitting', {}, { as })
  await app.wait(1000)
  expect(app.path).toBe(page)
})

test('a login is validated, needs the agreement, and returns to the page that asked for it', async () => {
  const app = await openApp('pagesA/login/privateSetting', {}, { as: null })
  const initData = vi.fn()
  // The page that asks for the login offers initData. It must be added before the login page
  // opens, while this page is still on top.
  topPage.value!.offers.add({ initData })
  await app.open('pagesA/login/appLogin', { state: 1 })

  // The rows follow the order of the checks: a number of blanks counts as missing, then its
  // format, then the password.
  for (const [number, password, fault] of [
    ['  ', 'x', '请输入手机号码'],
    ['12345', 'x', '手机号格式不正确'],
    [phone, '', '请输入密码'],
  ]) {
    await signIn(app, number!, password!)
    expect(app.screen()).toContain(fault)
  }
  await signIn(app, phone, 'wrong')
  await app.tap('不同意')
  await app.tap('登 录')
  await app.tap('同意')
  // Accepting the agreement does not send the login by itself, and neither did any attempt before
  // it.
  expect(app.sent).toEqual([])

  await app.tap('登 录')
  expect(app.screen()).toContain('手机号或密码错误')
  expect(phoneStorage.mobileInfo).toBeUndefined()

  // The mark left by a trial, which a real login has to remove.
  phoneStorage.freeInter = 1
  await signIn(app, phone, samplePassword)
  expect(app.request(loginApi.appLogin)).toEqual({ phone, passWord: samplePassword })
  expect(phoneStorage.mobileInfo).toMatchObject({ phone, token: expect.stringMatching(/.{20}/) })
  expect(phoneStorage.freeInter).toBeUndefined()
  // Called once in spite of the failed attempts, so it is tied to the login that succeeded.
  expect(initData).toHaveBeenCalledOnce()
  expect(app.path).toBe('pagesA/login/privateSetting')
  expect(phoneStorage.houseUserInfo).toMatchObject({ phone }) // the home tab has not been opened
})

test('a member who signs in after an administrator does not keep the administrator’s rights', async () => {
  const app = await openApp('pagesA/login/appLogin')
  expect(hasManagerOwnRight()).toBe(true)
  // Both questions about the user fail, so no fresh answer can replace the administrator's data.
  // The rights must therefore be cleared by the login itself.
  for (const question of [leaseApi.userBaseInfo, roleShiftApi.getDetailTipsEmp]) app.answer(question, { code: 500 })
  await app.tap('我已阅读并同意')
  await signIn(app, sampleLogins.member.phone, samplePassword)
  expect([app.path, hasManagerOwnRight()]).toEqual(['pages/index/index', false])
  expect(app.screen()).not.toContain('林晓')
})

test('a private server is used from the next login on, until the user switches back', async () => {
  const app = await openLogin()
  await app.tap('公有云')
  await app.tap('确认')
  // The first three rows are refused for a bare scheme, a port that is not a number and a scheme
  // other than http. The last one reaches the confirmation.
  for (const [address, port, fault] of [
    ['http://', '', '请输入登陆地址'],
    ['10.0.0.9', '八千', '登录地址或端口不正确'],
    ['ftp://10.0.0.9', '', '登录地址或端口不正确'],
    ['10.0.0.9', '8080', '确认保存?'],
  ] as const) {
    await app.type('登录地址', address)
    await app.type('端口', port)
    await app.tap('保 存')
    expect(app.screen()).toContain(fault)
  }
  await app.tap('确定')
  expect(app.path).toBe('pagesA/login/appLogin')
  // Saving the address does not switch servers yet; that waits for the next login.
  expect(config.api_url).toBe(config.commom_api_url)

  await app.tap('我已阅读并同意')
  await signIn(app, phone, 'wrong')
  // Even a login with a wrong password uses the new server, and the guest app's address changes
  // along with it.
  expect([config.api_url, guestAppAddress()]).toEqual(Array(2).fill('http://10.0.0.9:8080'))

  await app.tap('私有云')
  await app.tap('确认')
  expect(app.screen()).toContain('公有云')
  await app.tap('登 录')
  expect([config.api_url, guestAppAddress()]).toEqual([config.commom_api_url, location.origin])
})

test('a user can try the app with a phone number alone', async () => {
  const app = await openLogin()
  await app.tap('免费试用')
  await app.tap('点击试用')
  expect(app.screen()).toContain('请输入试用手机号')
  const field = document.querySelector<HTMLInputElement>('.van-popup input')!
  // The field sits in a popup and is filled directly. Setting value alone would go unnoticed by
  // the page, so the input event has to follow.
  field.value = '99999999999'
  field.dispatchEvent(new Event('input'))
  await app.tap('点击试用')
  expect(app.request(loginApi.appTestLogin)).toEqual({ phone: '99999999999' })
  // A trial stores a token and no phone number, and sets freeInter, which a later real login
  // removes.
  expect(phoneStorage.mobileInfo).toEqual({ token: expect.any(String) })
  expect(phoneStorage.freeInter).toBe(1)
  expect(app.path).toBe('pages/index/index')
})

test('an account can be created with a code, which can be requested once a minute', async () => {
  const app = await openLogin()
  // Counts the requests for a code, so that a tap without effect can be told from one that sends.
  const codes = () => app.sent.filter(({ path }) => path === loginApi.getCode.path).length
  await app.tap('注册账号')
  await app.type('请输入手机号', newPhone)
  await app.tap('获取验证码')
  expect(app.screen()).toContain('验证码显示在服务器上')
  await app.back()
  await app.tap('注册账号')
  await app.type('请输入手机号', newPhone)
  // The countdown has to survive leaving the page, or going back and forth would get round the
  // limit. The count therefore stays at 1 until the minute is over.
  await app.tap('秒后重发')
  expect(codes()).toBe(1)
  await app.wait(60_000)
  await app.tap('重新获取')
  expect(codes()).toBe(2)

  await app.type('请输入验证码', codeFor(app, newPhone))
  // Using the phone number as the password breaks the password rule.
  await app.type('请输入密码', newPhone)
  await app.tap('立即注册')
  expect(surfaces.toast?.text).toBe(passwordRule)
  await app.type('请输入密码', 'the first')
  await app.tap('立即注册')
  expect(app.screen()).toContain('请同意服务协议与隐私政策')
  await app.tap('同意')
  await app.tap('立即注册')
  await app.wait(1000)
  expect(app.path).toBe('pagesA/login/appLogin')

  // Nothing is typed here: the login page has to be filled in already from the registration.
  await app.tap('登 录')
  expect(phoneStorage.mobileInfo?.phone).toBe(newPhone)
})

test('a forgotten password can be reset with a code that works once and only for its phone', async () => {
  const app = await openLogin()
  await app.tap('忘记密码?')
  await app.type('请输入手机号', phone)
  await app.tap('获取验证码')
  const code = codeFor(app, phone)
  await app.type('请输入验证码', code)
  await app.type('请输入密码', 'the second')
  await app.type('请再次输入密码', 'the second!')
  await app.tap('立即找回')
  expect(app.screen()).toContain('两次密码输入不一致')

  const reset = { phone, code, passWord: 'the second', confirmPwd: 'the second' }
  const refused = { code: 500, msg: '验证码错误或已过期' }
  const send = (body: object) => app.service.answer(`POST ${loginApi.resetPwd.path}`, body)
  // The right code with another phone is refused. This is sent before the real reset, which also
  // shows that the refusal does not use up the code.
  expect(send({ ...reset, phone: sampleLogins.member.phone })).toEqual(refused)
  await app.type('请再次输入密码', 'the second')
  await app.tap('立即找回')
  // The same body has just succeeded through the form, so the refusal shows that the code is
  // spent.
  expect(send(reset)).toEqual(refused)

  await app.wait(1000)
  await app.tap('我已阅读并同意')
  await signIn(app, phone, 'the second')
  expect(phoneStorage.mobileInfo?.phone).toBe(phone)
})

test('a changed password ends the current session', async () => {
  const app = await openApp('pagesD/manager/modifyPwd/index')
  // One character more than the 20 allowed.
  await app.type('请输入新密码', '9'.repeat(21))
  expect(app.screen()).toContain('最多20位') // more can't be typed on the login page
  await app.type('请输入旧密码', 'wrong')
  await app.type('请输入新密码', 'the third')
  await app.type('请再次输入新密码', 'the third')
  await app.tap('确认修改')
  await app.tap('确定')
  expect(app.screen()).toContain('旧密码不正确')

  // The token is kept aside now, because the change of password ends the session it belongs to.
  const { token } = phoneStorage.mobileInfo!
  await app.type('请输入旧密码', samplePassword)
  await app.tap('确认修改')
  await app.tap('确定')
  expect(app.request(loginApi.editPwd)).toEqual({
    oldPassword: samplePassword,
    newPassword: 'the third',
    rePassword: 'the third',
    oldPwd: samplePassword,
    pwd: 'the third',
    id: phoneStorage.rentUserInfo!.fkPersonId,
  })
  await app.wait(1000)
  expect(app.path).toBe('pagesA/login/appLogin')
  // Going to the login page would not be enough: the service must no longer find anything for the
  // old token.
  expect(app.service.world(token)).toBeUndefined()
})
