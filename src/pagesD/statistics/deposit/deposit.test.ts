import { expect, test } from 'vitest'
import { openApp } from '../../../../tests/app'

test('the figures above the deposits belong to the type that the table shows', async () => {
  const app = await openApp('pagesD/statistics/deposit/index')
  await app.tap('装修押金')
  expect(app.screen()).toMatch(/应收账款\s*￥16,000\.00[^]*应收应付差额\s*￥3,800\.00[^]*东城国际广场/)
})
