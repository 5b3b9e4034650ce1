import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('a transfer is validated field by field, and its amount arrives less the fee', async () => {
  const app = await openApp('pagesB/tranDeposit/tranDeposit')
  await app.tap('记一笔')
  const message = async (button = '保存提交') => {
    await app.tap(button)
    return surfaces.toast?.text
  }
  expect(await message()).toBe('请选择所属公司')
  await app.tap('转出账户')
  expect(app.title).toBe('内部转账-新增')

  const choose = async (row: string, text: string) => {
    await app.tap(row)
    await app.tap(text)
  }
  await choose('所属公司', '上海恒居房屋租赁有限公司')
  await choose('转出账户', '恒居租赁收租户')
  await choose('转入账户', '恒居租赁收租户')
  expect(await message()).toBe('请填写转账金额')
  await app.type('转账金额', '20')
  await app.type('手续费', '30')
  expect(await message()).toBe('请填写转账金额')
  await app.type('手续费', '0.5')
  expect(await message()).toBe('转出账户与转入账户相同')
  await choose('转入账户', '恒居租赁备用金')
  await app.type('转账金额', '99999999')
  expect(await message()).toBe('转账金额不能超过账户可用余额')
  await app.type('转账金额', '120.5')
  for (const text of ['存为草稿', '确定']) await app.tap(text)
  expect(app.request(leaseApi.addTransfer)).toMatchObject({
    transferAmount: 120.5,
    commit: 0.5,
    amount: 120,
    status: 1,
  })

  await app.tap('￥120.00')
  expect([app.title, app.screen()]).toEqual(['内部转账-修改', expect.stringContaining('恒居租赁备用金')])
  for (const text of ['保存提交', '确定']) await app.tap(text)
  // the money has moved, and the list shows it where nothing waits any more
  await app.tap('￥120.00')
  expect(app.title).toBe('内部转账-详情')
})

test('a new account can send money only after its first comparison with the bank', async () => {
  const app = await openApp('pagesB/manager/fundAccountManager/add')
  const choose = async (...texts: string[]) => {
    for (const text of texts) await app.tap(text)
  }
  const company = '恒居商务空间运营（上海）有限公司'
  await choose('所属公司', company)
  await app.type('账户名称', '新开户')
  await choose('提 交', '确定')

  await app.open('/pagesB/tranDeposit/add')
  await choose('所属公司', company, '转出账户', '新开户', '转入账户', '恒居商务一般户')
  await app.type('转账金额', '2000')
  const team = app.service.root.of(app.service.sample('team.main'))
  const fkAccountId = team.by('RentAccount', 'name', '新开户')[0]!.id
  app.answer(leaseBaseApi.getSelListFormAccount, { data: [{ fkAccountId, fkAccountName: '新开户', begins: true }] })
  await choose('保存提交', '去对账')
  expect([app.title, app.screen()]).toEqual(['每日对账-新增', expect.stringContaining('首次对账，以银行余额为准')])

  await app.type('银行余额', '5000')
  await app.tap('添加图片')
  await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
  app.answer(leaseBaseApi.getSelListFormAccount)
  await app.tap('保存提交')
  expect(app.screen()).toContain('新开户从银行余额￥5,000.00开始记账')
  await choose('确定', '保存提交', '确定')
  expect(team.all('RentTransfer').at(-1)).toMatchObject({ fromFkAccountId: fkAccountId, transferAmount: 2000 })
})
