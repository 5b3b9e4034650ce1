import { expect, test } from 'vitest'
import { openApp } from '../../../tests/app'

test('probe', async () => {
  const app = await openApp('pagesB/rentContarct/add')
  await app.tap('出租方')
  console.log(app.screen())
})
