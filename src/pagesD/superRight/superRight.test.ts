import { expect, test } from 'vitest'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { openApp } from '../../../tests/app'

test('a company moves only into a team whose name has been seen', async () => {
  const app = await openApp('pagesD/superRight/turnCompanyToGroup', {}, { as: 'operator' })
  const target = app.service.sample('team.second')
  await app.tap('选择公司')
  await app.tap('上海恒居房屋租赁有限公司')
  await app.type('团队ID', target)
  await app.tap('查询')
  expect(app.screen()).toContain('云栖商务不动产管理有限公司（试用团队）')
  await app.type('团队ID', `${target}1`)
  await app.tap('提 交')
  expect(app.screen()).toContain('请验证团队名称')

  await app.type('团队ID', target)
  await app.tap('查询')
  await app.type('验证码', app.service.root.all('Code').at(-1)!.code)
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(workOvertimeApi.dataToEnt)).toMatchObject({
    fkCompanyId: app.service.sample('company.main'),
    ddEnterpriseId: target,
  })
  expect(app.screen()).toMatch(/选择公司\s*请选择/)
})

test('a deleted flow leaves its day, its bill is open again and the log says why', async () => {
  const app = await openApp('pagesD/superRight/deleteFlow')
  const w = app.service.root.of(app.service.sample('team.main'))
  const before = w.all('Payment')
  const sums = () => app.screen().match(/[收付][\d,]+\.\d\d/g)
  const shown = sums()
  await app.tap('删除')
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
