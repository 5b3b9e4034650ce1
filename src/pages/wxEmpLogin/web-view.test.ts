/*
 * Checks which addresses the web view embeds, and with which sandbox rights. The address of the
 * service is set for the test and put back after it.
 */
import { expect, onTestFinished, test } from 'vitest'
import { config } from '@/utils/config'
import { openApp } from '../../../tests/app'

// A page on the app's own origin goes without `allow-same-origin`: together with scripts, that
// right would let it reach the app itself.
test.each([
  ['https://service.example/help.html', 'allow-scripts allow-forms allow-popups allow-same-origin'],
  ['https://example.com/help', undefined],
  [`${location.origin}/files/upload/page.html`, 'allow-scripts allow-forms allow-popups'],
  ['javascript:alert(1)', undefined],
  ['file:///etc/hosts', undefined],
  ['', undefined],
])('the page %s is shown only with the rights that it may have', async (url, rights) => {
  const { commom_api_url, api_url } = config
  onTestFinished(() => void Object.assign(config, { commom_api_url, api_url })) // other tests share it
  config.commom_api_url = 'https://service.example/api'
  await openApp('pages/wxEmpLogin/web-view', { url })
  // Undefined means that there is no frame at all.
  expect(document.querySelector('iframe')?.getAttribute('sandbox')?.trim()).toBe(rights)
})
