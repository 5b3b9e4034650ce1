import { expect, test, vi } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { surfaces } from '@/shell/feedback'
import { sum } from '@/utils/money'
import { openApp } from '../../../tests/app'

test('the amount of a day is the total of its rows, also in another month and for one company', async () => {
  const app = await openApp('pagesC/dayAccount/dayAccount')
  const amounts = () =>
    app
      .screen()
      .match(/￥[\d,.]+/g)!
      .map((text) => Number(text.replace(/[￥,]/g, '')))
  await app.tap('上一个')
  expect(app.request(leaseBaseApi.getPageStaticRentReconcileList).staticParam).toBe('2026-11-01')
  await app.tap('28日')
  const [total, ...rows] = amounts()
  expect([rows.length, total]).toEqual([3, sum(rows)])
  await app.tap('请选择所属公司')
  await app.tap('恒居商务空间运营（上海）有限公司')
  expect(amounts()).toEqual([0])
})

test('each account of a company needs its balance and a picture of it', async () => {
  const app = await openApp('pagesC/dayAccount/add')
  await app.tap('保存提交')
  expect(surfaces.toast?.text).toBe('请选择公司')
  await app.tap('选择公司')
  await app.tap('恒居商务空间运营（上海）有限公司')
  await app.tap('保存提交')
  expect(surfaces.toast?.text).toMatch(/^请输入恒居商务.*银行余额$/)
  vi.setSystemTime('2026-12-23T00:01')
  await app.type('请输入', '0')
  await app.tap('保存提交')
  expect(surfaces.toast?.text).toMatch(/^请上传恒居商务.*账户余额图$/)
  expect(app.screen()).toMatch(/对账日期\s+2026-12-23/)
})

test('a comparison without an answer does not come back on the next day', async () => {
  const app = await openApp('pagesC/dayAccount/dayAccount')
  const line = { fkAccountId: '1', fkAccountName: '收租户', surplusBank: 43.21, picPaths: 'a.png' }
  app.answer(leaseBaseApi.getSelListFormAccount, { data: [line] })
  for (const text of ['新增', '选择公司', '上海恒居房屋租赁有限公司']) await app.tap(text)
  await app.unanswered(async () => {
    for (const text of ['保存提交', '确定']) await app.tap(text)
  })
  await app.back()
  vi.setSystemTime('2026-12-23T09:00')
  await app.tap('新增')
  expect(app.request(leaseBaseApi.addDayAccount)).toBeTruthy()
  expect(app.screen()).toContain('请先选择公司')
})

test('the first comparison asks to book today’s money before, and its correction says that former days change', async () => {
  const app = await openApp('pagesC/dayAccount/add')
  const accountFormList = [
    { fkAccountId: '1', fkAccountName: '收租户', surplusBank: 43.21, picPaths: 'a.png', begins: true },
  ]
  app.answer(leaseBaseApi.getSelListFormAccount, { data: accountFormList })
  for (const text of ['选择公司', '上海恒居房屋租赁有限公司', '保存提交']) await app.tap(text)
  const books = '收租户从银行余额￥43.21开始记账。'
  const before = '今天已收付、尚未入账的款项，请先入账再对账，否则会重复计入。'
  expect(app.screen()).toContain(`${books}${before}确认保存提交?`)
  await app.tap('取消')

  app.answer(leaseBaseApi.detailDayAccount, { data: { id: '1', fkCompanyName: '恒居', accountFormList } })
  await app.open('/pagesC/dayAccount/add', { id: '1' })
  await app.tap('保存提交')
  expect(app.screen()).toContain(`${books}以前各日的余额也会随之改变。确认保存提交?`)
})
