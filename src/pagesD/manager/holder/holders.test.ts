import { expect, test } from 'vitest'
import { openApp } from '../../../../tests/app'

test('the account of a colleague who gets shares is named after them', async () => {
  const app = await openApp('pagesD/manager/holder/adjust')
  for (const text of ['选择股东', '陈嘉禾']) await app.tap(text)
  expect(app.screen()).toMatch(/开户行\s+招商银行 上海浦东支行\s+账户名称\s+陈嘉禾\s+账户账号\s+6214830212345678/)
  await app.type('所占比例(%)', '１００') // as Chinese keyboards do
  expect(app.screen()).toMatch(/所占比例\(%\)\s+100\s/)
})
