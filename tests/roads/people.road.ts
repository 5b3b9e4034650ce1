/*
 * Drives registration, joining a team and founding one through the built app, with each person on
 * a phone of their own. Phones opened with openPhone share the records of the first one, so what
 * one person submits can be accepted on another's phone. A phone leaves its page and comes back
 * before the test expects to see what the other has changed. The last test puts a local HTTP
 * server in the place of the SMS service and reads the code from the message that arrives there.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { BrowserApp } from '../browser'
import { openRoad } from './road'

// The returned function is Vitest's cleanup after each test. It undoes the stubs that a test sets
// itself as well, which matters because the files in a worker are not isolated from each other.
beforeEach(() => {
  vi.stubEnv('SMS_CODE', '246810')
  return () => void vi.unstubAllEnvs()
})

/** Registers on a new phone, and signs in. */
async function register(phone: BrowserApp, number: string) {
  // The phone must stand on the login page, and ends on the home page. The code typed below has to
  // equal the stubbed SMS_CODE.
  await phone.tap('注册账号')
  await phone.type('请输入手机号', number)
  await phone.tap('获取验证码')
  await phone.type('请输入验证码', '246810')
  await phone.type('请输入密码', 'xiaoman88')
  await phone.tap('同意')
  await phone.tap('立即注册')
  await phone.at('pagesA/login/appLogin')
  // Nothing is typed again here, so this also relies on the login form being filled in after
  // registration.
  await phone.tap('登 录')
  await phone.at('pages/index/index')
}

test('a new colleague registers, applies to join, is accepted with a role and sees their menu', async () => {
  const colleague = await openRoad('pagesA/login/appLogin')
  await register(colleague, '13600136000')
  await colleague.tap('工作台')
  await colleague.tap('加入团队')
  await colleague.tap('搜索添加')
  await colleague.type('请输入您的姓名,方便管理员审核', '程小满')
  await colleague.tap('请选择')
  await colleague.type('请输入关键字搜索', '恒居公寓')
  await colleague.tap('搜索')
  await colleague.tap('恒居公寓')
  await colleague.tap('提 交')
  await colleague.tap('确定')
  expect(await colleague.screen()).toMatch(/恒居公寓\s*待审核/)

  const admin = await colleague.openPhone('pages/workbench/workbench', 'admin')
  await admin.tap('人员审核')
  await admin.tap('程小满')
  await admin.tap('所属公司')
  await admin.tap('上海恒居房屋租赁有限公司')
  await admin.tap('人员角色')
  await admin.tap('客服工程师')
  await admin.tap('确认选择')
  await admin.tap('提 交')
  await admin.tap('确定')
  await admin.at('pagesA/checkEmp/checkEmp')
  expect(await admin.screen()).not.toContain('程小满')

  // This phone is still on the page of the application. Going back and opening the workbench again
  // brings up the menu of the new role.
  await colleague.tap('返回')
  await colleague.tap('工作台')
  const menu = await colleague.screen()
  expect(menu).toContain('报事报修')
  // The administrator has just used this function, so its absence shows that the menu depends on
  // the role.
  expect(menu).not.toContain('人员审核')
  expect([colleague.faults, admin.faults]).toEqual([[], []])
})

test('the founder of a new team has all functions, and accepts a colleague who scans its code', async () => {
  const founder = await openRoad('pagesA/login/appLogin')
  await register(founder, '13600136001')
  await founder.tap('工作台')
  await founder.tap('创建团队')
  await founder.type('请填写,10字以内', '云山公寓')
  await founder.type('请填写,6字以内', '云山')
  await founder.type('负责人', '沈云山')
  await founder.type('联系电话', '13600136001')
  await founder.tap('省市区县')
  for (const region of ['广东省', '广州市', '天河区']) await founder.tap(region)
  await founder.tap('保 存')
  await founder.tap('确定')
  await founder.at('pages/workbench/workbench')
  expect(await founder.screen()).toContain('付款申请')
  await founder.tap('我的')
  await founder.tap('团队信息')
  const code = await founder.page.getByAltText('二维码').getAttribute('src')
  // The address in src may be relative, so it is resolved against the page's own. The image is
  // fetched by the test itself and kept in memory, to be handed to the other phone as a file.
  const buffer = Buffer.from(await (await fetch(new URL(code!, founder.page.url()))).arrayBuffer())

  const colleague = await founder.openPhone('pagesA/login/appLogin')
  await register(colleague, '13600136002')
  await colleague.tap('工作台')
  await colleague.tap('加入团队')
  await colleague.tap('扫一扫加入团队')
  // Waiting starts before the tap and is awaited only after it. Awaited here, it would block the
  // tap that opens the chooser; started later, it could miss the event.
  const chooser = colleague.page.waitForEvent('filechooser')
  await colleague.tap('从相册选择')
  await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer })
  await colleague.page.getByRole('textbox', { name: '您的姓名' }).waitFor() // reading the QR code takes a while
  await colleague.type('请输入您的姓名,方便管理员审核', '程小满')
  await colleague.tap('提交审核')
  await colleague.tap('确定')
  expect(await colleague.screen()).toMatch(/申请记录\s*云山公寓\s*待审核/)

  await founder.tap('返回')
  await founder.tap('工作台')
  await founder.tap('人员审核')
  await founder.tap('程小满')
  await founder.tap('人员角色')
  await founder.tap('管理员')
  await founder.tap('确认选择')
  await founder.tap('提 交')
  await founder.tap('确定')
  await founder.at('pagesA/checkEmp/checkEmp')

  await colleague.tap('返回')
  await colleague.tap('工作台')
  expect(await colleague.screen()).toContain('付款申请')
  expect([founder.faults, colleague.faults]).toEqual([[], []])
})

test('codes are sent by the company’s SMS service, and can be requested again at once if it refuses', async () => {
  const messages: { phone: string; text: string }[] = []
  const sender = createServer(async (request, response) => {
    // The message is stored before the status is chosen, so the length is 1 during the first
    // request, which gets 402, and 2 during the next, which gets 200.
    messages.push((await json(request)) as (typeof messages)[number])
    response.writeHead(messages.length === 1 ? 402 : 200).end()
  }).listen(0)
  onTestFinished(() => void sender.close())
  vi.stubEnv('SMS_URL', `http://localhost:${(sender.address() as AddressInfo).port}`)
  vi.stubEnv('SMS_CODE', '')
  // Keeps the expected error out of the test output and records it for the check below.
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})

  const phone = await openRoad('pagesA/login/register')
  await phone.type('请输入手机号', '13600136003')
  await phone.tap('获取验证码')
  await phone.told('短信未能发出')
  await phone.tap('获取验证码')
  // Two messages to the same number show that the second tap led to a new request, with no waiting
  // time after the refusal.
  expect(messages.map(({ phone }) => phone)).toEqual(['13600136003', '13600136003'])
  expect(told.mock.calls).toEqual([['No message to 13600136003: 402 ']])
  // The code comes from the second message, as the first one was refused.
  await phone.type('请输入验证码', /\d{6}/.exec(messages[1]!.text)![0])
  await phone.type('请输入密码', 'xiaoman88')
  await phone.tap('同意')
  await phone.tap('立即注册')
  await phone.at('pagesA/login/appLogin')
})
