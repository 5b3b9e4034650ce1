import { expect, test } from 'vitest'
import { openApp } from '../../../tests/app'

test('a repair registration shows all its fields, and can be decided once', async () => {
  const app = await openApp('pagesC/allRepaire/allRepaire')
  await app.tap('报修登记')
  for (const text of ['报修房间', '单元滨江102', '确认选择', '报修方式', '订水']) await app.tap(text)
  await app.type('报修内容', '订桶装水两桶')
  for (const text of ['提 交', '确定']) await app.tap(text)

  await app.tap('订桶装水两桶')
  expect(app.screen()).toMatch(/待审核[^]*订水/)
  for (const text of ['驳回', '确定']) await app.tap(text)
  await app.tap('不通过')
  await app.tap('订桶装水两桶')
  expect(app.screen()).not.toContain('同意')
})
