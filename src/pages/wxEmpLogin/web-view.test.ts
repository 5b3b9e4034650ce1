import { expect, test } from 'vitest'
import { openApp } from '../../../tests/app'

test.each([
  ['https://example.com/help', 'allow-scripts allow-forms allow-popups allow-same-origin'],
  [`${location.origin}/files/upload/page.html`, 'allow-scripts allow-forms allow-popups'],
  ['javascript:alert(1)', undefined],
  ['file:///etc/hosts', undefined],
  ['', undefined],
])('%s is shown with the rights it may have', async (url, rights) => {
  await openApp('pages/wxEmpLogin/web-view', { url })
  expect(document.querySelector('iframe')?.getAttribute('sandbox')?.trim()).toBe(rights)
})
