import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

const list = 'pagesB/rentManager/rentManager'

test('a tenant can be added, changed and deleted', async () => {
  const app = await openApp(list)
  expect(app.request(leaseApi.listRenter)).toEqual({ pageNo: 1, pageSize: 30, status: 1, signStatus: null })
  await app.tap('新增租客')
  for (const [fault, label, text] of [
    ['请输入租客名称', '租客名称', '"向阳"&花店 #5'],
    ['请填写联系电话', '联系电话', '13912345678'],
    ['请填写客户需求', '客户需求', '临街'],
  ] as const) {
    await app.tap('提 交')
    expect(surfaces.toast?.text).toBe(fault)
    await app.type(label, text)
  }
  expect(app.screen()).not.toContain('维护人员')
  await app.tap('提 交')
  await app.tap('确定')
  const typed = { name: '"向阳"&花店 #5', tel: '13912345678', memo: '临街', address: '', idno: '' }
  expect(app.request(leaseApi.addRenter)).toEqual({ ...typed, properties: 1 }) // no answer that nobody gave
  expect([app.path, app.screen()]).toEqual([list, expect.stringContaining('花店 #5 (139****5678)')])

  await app.tap('花店 #5')
  expect(app.screen()).toMatch(/13912345678[^]*暂无跟进信息/)
  await app.tap('修改')
  expect(app.title).toBe('租客管理-修改')
  await app.tap('证件类型')
  await app.tap('护照')
  await app.tap('公司')
  await app.tap('证件类型')
  expect(app.screen()).not.toContain('护照')
  await app.tap('统一社会信用代码')
  await app.tap('客户来源')
  await app.tap('门店到访')
  await app.tap('维护人员')
  await app.tap('周敏')
  await app.tap('保 存')
  await app.tap('确定')
  expect(app.request(leaseApi.updateRenter)).toMatchObject({ properties: '2', sourceDesc: '门店到访', sectorDesc: '' })
  expect(app.screen()).toMatch(/公司[^]*统一社会信用代码[^]*周敏[^]*门店到访/)
  await app.back()
  expect(app.screen()).toMatch(/花店 #5 \(139\*\*\*\*5678\)\s+公司/)

  await app.tap('花店 #5')
  await app.tap('修改')
  await app.tap('删 除')
  expect(app.screen()).toContain('确认删除""向阳"&花店 #5"?')
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual([list, expect.not.stringContaining('花店')])
})

test('a new tenant with a known phone number shows who has that number', async () => {
  const app = await openApp('pagesB/rentManager/add')
  const { name, tel } = app.service.root
    .of(app.service.sample('team.main')!)
    .need('RentTenant', app.service.sample('tenant.main'))
  await app.type('租客名称', name)
  await app.type('联系电话', tel)
  await app.type('客户需求', '临街')
  await app.tap('提 交')
  expect(app.screen()).toContain(`${tel}已登记为“${name}”`)
  await app.tap('取消')
  expect(app.request(leaseApi.addRenter)).toBeUndefined()
})

test('a tenant that fails to load cannot be saved as a new one', async () => {
  const app = await openApp(list)
  app.answer(leaseApi.detailRenter, { code: 500, msg: '系统处理失败' })
  await app.open('/pagesB/rentManager/add', { id: app.service.sample('tenant.main') })
  for (const button of ['提 交', '保 存']) expect(app.screen()).not.toContain(button)
})
