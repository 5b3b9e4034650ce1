/*
 * Plays the ways into and out of a team through the whole app: applying by name or join code,
 * leaving, deleting, dissolving and handing over. Steps tap and type what the screen shows, while
 * `app.service` gives access to the service's records, for adding join codes and reading
 * verification codes. Checks combine the screen, the request that was sent and what the phone has
 * stored, because the user's rights are read from there.
 */
import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { entryPage } from '@/pages'
import * as scanner from '@/platform/scanner'
import { phoneStorage } from '@/platform/storage'
import { relaunch } from '@/shell/stack'
import { sampleLogins, samplePassword } from '../../../service/kernel/sample'
import { openApp } from '../../../tests/app'

test('a user can find a team by name and apply to join it', async () => {
  const app = await openApp('pages/profile/contactCompany/contactCompany', {}, { as: 'member' })
  await app.tap('搜索添加')
  await app.tap('提 交')
  // The hint of the name field begins with the same words but goes on after them, so only the end
  // of the line tells the message from it.
  expect(app.screen()).toMatch(/请输入您的姓名$/m)
  await app.type('请输入您的姓名,方便管理员审核', '周敏')
  await app.tap('提 交')
  expect(app.screen()).toContain('请选择关联团队')

  await app.tap('请选择')
  // Blanks alone must not start a search. The next input ends with a line break as well and does
  // bring results, so the blank keyword is what makes the difference.
  await app.type('请输入关键字搜索', '  \n')
  expect(app.request(mobileApi.listOptionList)).toBeUndefined()
  await app.type('请输入关键字搜索', '恒信\n')
  await app.tap('恒信商务中心')
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(mobileApi.companyContact)).toMatchObject({
    fkEnterpriseEmpName: '周敏',
    fkEnterpriseName: '恒信商务中心',
  })
  expect(app.screen()).toMatch(/恒信商务中心\s*待审核\s*申请人：周敏/)
})

test('a scanned join code opens the application form, and an expired one does not', async () => {
  const scan = vi.spyOn(scanner, 'scan')
  const app = await openApp('pages/profile/profile')
  const team = app.service.root.by('Enterprise', 'fullName', '恒信商务中心')[0]!.id
  // The codes differ in their last moment: at the time of this test 08:59:59 has passed, and
  // 09:30:00 has not.
  app.service.root.add('JoinCode', { code: 'old', team, until: '2026-12-22 08:59:59' })
  app.service.root.add('JoinCode', { code: 'a1b2', team, until: '2026-12-22 09:30:00' })
  scan.mockResolvedValue('https://example.com/?id=old')
  await app.tap('扫一扫')
  expect(app.screen()).toContain('二维码已失效')
  expect(app.screen()).not.toContain('提交审核')

  scan.mockResolvedValue('https://marbeck.example/#/pages/profile/contactCompany/contactCompany?id=a1b2')
  await app.tap('扫一扫')
  await app.tap('提交审核')
  expect(app.screen()).toMatch(/请输入您的姓名$/m)
  await app.type('您的姓名', '林晓')
  await app.tap('提交审核')
  await app.tap('确定')
  // The id comes out of the scanned text and is sent as `reqId`, together with the typed name.
  expect(app.request(newfunctionApi.addRelationByQr)).toEqual({ reqId: 'a1b2', name: '林晓' })
  expect(app.screen()).toContain('审核提交成功')
})

test.each([
  ['nobody', undefined, 0],
  ['the trial', { token: 'trial' }, 1],
  ['a login that has ended', { token: 'old' }, 0],
])('a join code from the phone’s camera leads %s through the login to the application', async (_, login, freeInter) => {
  const app = await openApp(entryPage, {}, { as: null })
  // The app starts signed out, and each case then puts its own login into storage before the page
  // of the join code is opened.
  Object.assign(phoneStorage, { mobileInfo: login, freeInter })
  relaunch('pages/profile/contactCompany/contactCompany', { id: 'a1b2' })
  await app.wait(2000)
  const team = app.service.root.by('Enterprise', 'fullName', '恒信商务中心')[0]!.id
  app.service.root.add('JoinCode', { code: 'a1b2', team, until: '2026-12-22 09:30:00' })
  expect(app.path).toBe('pagesA/login/appLogin')
  await app.type('请输入手机号', sampleLogins.member.phone)
  await app.type('请输入密码', samplePassword)
  await app.tap('我已阅读并同意')
  await app.tap('登 录')
  // After the login the waiting page is shown, not the home tab; `useStartLogin` goes back like
  // this when the query has state 1.
  expect(app.screen()).toContain('提交审核')
})

test('a member leaves a team only after confirming the question of the service, too', async () => {
  const app = await openApp('pagesD/groupInfo/index', {}, { as: 'member' })
  const question = '您还有 2 条待办，退出后将交给管理员，是否继续?'
  // The first request has no `confirmRemove` and gets the question as `retId`. The second one
  // carries it and gets -1, which `leaveTeam` takes as done, not as another question.
  app.answer(mobileApi.contactCancel, ({ confirmRemove }) => ({ data: { retId: confirmRemove ? '-1' : question } }))
  await app.tap('退出团队')
  await app.tap('确定')
  expect(app.screen()).toContain(question)
  await app.tap('取消')
  // Declining the service's question keeps the user on the page, and neither message of success
  // may appear.
  expect([app.path, app.screen()]).toEqual(['pagesD/groupInfo/index', expect.not.stringMatching(/退出成功|解绑成功/)])

  await app.tap('退出团队')
  await app.tap('确定')
  // The first confirmation answers the app's own question, this one the question of the service.
  await app.tap('确定')
  expect(app.request(mobileApi.contactCancel)).toEqual({ id: app.service.sample('team.main'), confirmRemove: question })
  expect(app.path).toBe('pages/index/index')
})

test('the founder can delete a team with a verification code, and is signed out', async () => {
  const app = await openApp('pagesD/groupInfo/index')
  await app.tap('删除团队')
  // A wrong code still leads to the confirmation; it is refused only when the request reaches the
  // service.
  await app.type('请输入验证码', '000000')
  await app.tap('提 交')
  expect(app.screen()).toContain('确认删除"恒居公寓"?')
  await app.tap('确定')
  expect(app.screen()).toContain('验证码错误或已过期')

  await app.tap('获取验证码')
  // The newest code is the last record at the service.
  const { code } = app.service.root.all('Code').at(-1)!
  await app.type('请输入验证码', code)
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(appApi.deleteEnterprise)).toMatchObject({ name: '恒居公寓', smdCode: code })
  expect([app.path, phoneStorage.mobileInfo]).toEqual(['pagesA/login/appLogin', undefined])
})

test('the app shows the user’s next team as soon as the current one is dissolved', async () => {
  const app = await openApp('pages/profile/profile')
  expect(app.screen()).toContain('恒居公寓')
  await app.open('/pagesA/admin/userCompany')
  await app.tap('解散')
  // Requested directly and not with the dialog's button, so the code exists before it is typed.
  await newfunctionApi.getCode({ applyType: 10 })
  await app.type('请输入验证码', app.service.root.all('Code').at(-1)!.code)
  for (const text of ['提 交', '确定']) await app.tap(text)
  await app.back()
  // The profile page was opened before the team was dissolved, so going back shows whether it
  // still has the old name.
  expect([app.path, app.screen()]).toEqual(['pages/profile/profile', expect.not.stringContaining('恒居公寓')])
  // Holds for a user who is now in another team as well as for one in none.
  expect(phoneStorage.houseUserInfo?.enterpriseId).not.toBe(app.service.sample('team.main'))
})

test('a founder hands over the team with a verification code, and is offered none of its administration then', async () => {
  const app = await openApp('pagesA/empManage/index')
  await app.tap('林晓')
  await app.tap('离职交接')
  await app.tap('提 交')
  expect(app.screen()).toContain('请选择人员')
  await app.tap('周敏')
  await app.tap('提 交')
  await app.tap('获取验证码')
  const { code } = app.service.root.all('Code').at(-1)!
  await app.type('请输入验证码', code)
  await app.tap('提 交')
  // The dot doesn't match line breaks, so the warning about the team and the question have to
  // stand on one line.
  expect(app.screen()).toMatch(/团队也将一并移交.*确认将"林晓"的权限交接给"周敏"\?/)
  await app.tap('确定')
  expect(app.request(newfunctionApi.empdataToOtheremp)).toMatchObject({ fkEmpNameTraget: '周敏', smdCode: code })
  // The stored card must be the new one: with the former rights in storage, the page would go on
  // offering the handover checked below.
  expect([app.path, phoneStorage.rentUserInfo?.enterpriseCreate]).toEqual(['pagesA/empManage/detail', 0])
  expect(app.screen()).not.toContain('离职交接')
})
