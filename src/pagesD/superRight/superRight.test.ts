import { expect, test } from 'vitest'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { openApp } from '../../../tests/app'

test('a company can be moved into a team only after the team’s name was shown', async () => {
  const app = await openApp('pagesD/superRight/turnCompanyToGroup', {}, { as: 'operator' })
  const target = app.service.sample('team.second')
  await app.tap('选择公司')
  await app.tap('上海恒居房屋租赁有限公司')
  await app.type('团队ID', target)
  await app.tap('查询')
  expect(app.screen()).toContain('云栖商务不动产管理有限公司（试用团队）')
  expect(app.screen()).toContain('验证码显示在服务器上')
  await app.type('团队ID', `${target}1`)
  await app.tap('提 交')
  expect(app.screen()).toContain('请验证团队名称')

  await app.type('团队ID', target)
  await app.tap('查询')
  await app.type('验证码', app.service.root.all('Code').at(-1)!.code)
  await app.tap('提 交')
  expect(app.screen()).toContain(
    '“上海恒居房屋租赁有限公司”及其数据将转到“云栖商务不动产管理有限公司（试用团队）”，未关联房源的设备留在原团队。确认提交?',
  )
  await app.tap('确定')
  expect(app.request(workOvertimeApi.dataToEnt)).toMatchObject({
    fkCompanyId: app.service.sample('company.main'),
    ddEnterpriseId: target,
  })
  expect(app.screen()).toMatch(/选择公司\s*请选择/)
})

test('a super administrator can appoint another one and then resign', async () => {
  const app = await openApp('pages/profile/profile', {}, { as: 'operator' })
  await app.tap('超管管理')
  const appoint = async (name: string, phone: string) => {
    await app.tap('添加人员')
    await app.type('姓名', name)
    await app.type('手机号码', phone)
    for (const text of ['保 存', '确定']) await app.tap(text)
  }
  await appoint('林小', '13600138000') // a number without an account
  for (const text of ['删除', '确定']) await app.tap(text)
  expect(app.screen()).toMatch(/超管列表\(2\)\s*欧阳若兰[^]*至少需要一名已注册的超级管理员/)
  await appoint('林晓', '13800138000')
  for (const text of ['删除', '确定']) await app.tap(text)
  expect(app.service.root.all('DeviceAdmin')).toMatchObject([{ mobile: '13600138000' }, { mobile: '13800138000' }])
  expect([app.path, app.screen()]).toEqual([
    'pages/profile/profile',
    expect.not.stringMatching(/超管管理|没有操作权限/),
  ])
})

test('a deleted flow disappears from its day, and the log shows the reason', async () => {
  const app = await openApp('pagesD/superRight/deleteFlow')
  const w = app.service.root.of(app.service.sample('team.main'))
  const before = w.all('Payment')
  const sums = () => app.screen().match(/[收付][\d,]+\.\d\d/g)
  const shown = sums()
  await app.tap('删除')
  expect(app.screen()).toMatch(/日期\s*2026-12-\d\d/)
  await app.tap('确认审核')
  expect(app.screen()).toContain('请输入删除原因')
  await app.type('请输入删除原因', '重复登记')
  await app.tap('确认审核')
  await app.tap('确定')
  const { reqId } = app.request(workOvertimeApi.delOhterFlow)
  const deleted = before.find(({ id }) => id === reqId)!
  expect(w.get('Payment', reqId)).toBeUndefined()
  expect(sums()).not.toEqual(shown)
  await app.tap('操作记录')
  expect(app.screen()).toContain(`重复登记（${deleted.cashDate}，`)
})

test('a search for flows to delete covers all months, and names the year of earlier ones', async () => {
  const app = await openApp('pagesD/superRight/deleteFlow')
  const days = () =>
    app
      .screen()
      .match(/^\s*(\d{4}-)?\d\d-\d\d$/gm)!
      .map((day) => day.trim())
  const month = days()
  expect(month.every((day) => day.startsWith('12-'))).toBe(true)
  await app.type('请输入关键字搜索', '东城\n')
  for (let page = 2; page < 5; page++) await app.bottom()
  expect(days()).toEqual(expect.arrayContaining([expect.stringMatching(/^\d\d-/), expect.stringMatching(/^2025-/)]))
  await app.type('请输入关键字搜索', '\n')
  expect(days()).toEqual(month)
})
