import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('a claim is validated, sent once and listed as pending', async () => {
  const app = await openApp('pagesD/myApply/myApply')
  expect(app.request(mobileApi.listExpense)).toEqual({ pageNo: 1, pageSize: 30, status: 1 })
  await app.tap('新增报销')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请选择所属公司')
  await app.tap('所属公司')
  await app.tap('上海恒居房屋租赁有限公司')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请输入报修金额')
  await app.type('报销金额', '35.5')
  await app.type('报销事项', '工地打车')
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(mobileApi.addExpense)).toMatchObject({
    fkCompanyName: '上海恒居房屋租赁有限公司',
    applyAmounts: '35.5',
    memo: '工地打车',
    applyTime: expect.stringMatching(/^2026-12-22 \d\d:\d\d:\d\d$/),
  })
  expect([app.path, app.screen()]).toEqual([
    'pagesD/myApply/myApply',
    expect.stringMatching(/￥35.50\s*备注：工地打车/),
  ])
  await app.tap('已处理')
  expect(app.request(mobileApi.listExpense)).toMatchObject({ status: 3 })
  expect(app.screen()).not.toContain('工地打车')
})
