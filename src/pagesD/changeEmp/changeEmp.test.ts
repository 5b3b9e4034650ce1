import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { openApp } from '../../../tests/app'

test('a colleague takes over only the chosen contracts', async () => {
  const app = await openApp('pagesD/changeEmp/changeEmp')
  await app.tap('去选择')
  expect(app.path).toBe('pagesD/changeEmp/changeEmp')
  await app.tap('原始维护人员')
  await app.tap('林晓')
  for (let visit = 0; visit < 2; visit++) {
    await app.tap('去选择')
    await app.tap('确认选择')
    expect(app.screen()).toContain('请至少选择一项')
    await app.tap('全选')
    await app.tap('确认选择')
  }
  const w = app.service.root.of(app.service.sample('team.main'))
  const [from] = w.by('EnterpriseEmp', 'name', '林晓')
  const before = w.by('RentContract', 'fkDefEmpId', from!.id)
  expect(app.request(leaseApi.listRentContract)).toMatchObject({ fkEnterpriseEmpId: from!.id })
  expect(app.screen()).toContain(`业主合约(${before.length})`)
  await app.tap('移除')
  await app.tap('现维护人员')
  await app.tap('陈嘉禾')
  await app.tap('提 交')
  await app.tap('确定')
  const { data, ...sent } = app.request(leaseBaseApi.adjustEmper)
  expect(sent).toMatchObject({ objectType: 1, content: '', objPersonId: from!.id, objPersonName1: '陈嘉禾' })
  expect(data).toHaveLength(before.length - 1)
  expect(w.by('RentContract', 'fkDefEmpId', from!.id)).toHaveLength(1)
})

test('a hand-over of all records of a type shows their number', async () => {
  const app = await openApp('pagesD/changeEmp/changeEmp')
  const w = app.service.root.of(app.service.sample('team.main'))
  const [from] = w.by('EnterpriseEmp', 'name', '林晓')
  const count = (kind: string, field: string) => w.by(kind, field, from!.id).length
  await app.tap('原始维护人员')
  await app.tap('林晓')
  await app.tap('现维护人员')
  await app.tap('陈嘉禾')
  for (const [kind, all] of [
    ['业主合约', `${count('RentContract', 'fkDefEmpId')}份业主合约`],
    ['出租合约', `${count('RentAgreement', 'fkDefEmpId')}份出租合约`],
    ['业主', `${count('RentOwner', 'fkEnterpriseEmpId')}位业主`],
    ['租客', `${count('RentTenant', 'fkEnterpriseEmpId')}位租客`],
  ] as const) {
    await app.tap('维护类型')
    await app.tap(kind)
    await app.tap('提 交')
    expect(app.screen()).toContain(`林晓的全部${all}将由陈嘉禾维护，是否确认提交`)
    await app.tap('取消')
  }
})

test('chosen contracts are dropped when another member is chosen, and an empty hand-over is refused', async () => {
  const app = await openApp('pagesD/changeEmp/changeEmp')
  await app.tap('原始维护人员')
  await app.tap('林晓')
  await app.tap('现维护人员')
  await app.tap('陈嘉禾')
  await app.tap('去选择')
  await app.tap('全选')
  await app.tap('确认选择')
  await app.tap('原始维护人员')
  await app.tap('赵启航')
  expect(app.screen()).toContain('业主合约(0)')
  await app.tap('提 交')
  expect(app.screen()).toContain('赵启航没有可移交的业主合约')
})
