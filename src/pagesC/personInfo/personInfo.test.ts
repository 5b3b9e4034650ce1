import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { openApp } from '../../../tests/app'

test('each change of a profile is saved by itself, and a refused one changes nothing', async () => {
  const app = await openApp('pagesC/personInfo/personInfo')
  await app.tap('手机号码')
  expect(app.screen()).toContain('不能修改')

  await app.tap('性别')
  await app.tap('男')
  expect(app.request(mobileApi.modifyPersonInfo)).toMatchObject({ code: 'sex', val: 1, valDesc: '男' })
  expect(app.screen()).toMatch(/性别\s*男/)

  await app.tap('姓名')
  await app.type('请输入姓名,6字以内', '')
  await app.tap('保 存')
  expect([app.title, app.screen()]).toEqual(['修改', expect.stringContaining('姓名不能为空')])
  await app.type('请输入姓名,6字以内', '林晓晓')
  await app.tap('保 存')
  expect([app.title, app.screen()]).toEqual(['个人资料', expect.stringMatching(/姓名\s*林晓晓/)])
})

test('pictures of a profile stay when saving is refused', async () => {
  const app = await openApp('pagesC/personInfo/personInfo')
  const member = app.service.root.of(app.service.sample('team.main')).all('EnterpriseEmp')[0]!
  app.service.root.of(app.service.sample('team.main')).put('EnterpriseEmp', member.id, { idnoPic: 'a.png,b.png' })
  await app.pullDown()

  app.answer(mobileApi.modifyPersonInfo, { code: 500, msg: '系统处理失败' })
  for (const left of ['b.png', 'b.png']) {
    await app.tap('证件照片')
    await app.tap('删除')
    await app.tap('保存')
    expect(app.request(mobileApi.modifyPersonInfo)).toMatchObject({ code: 'idnoPic', val: left })
  }
})
