import { expect, onTestFinished, test } from 'vitest'
import { config } from '@/utils/config'
import { openApp } from '../../../tests/app'

test.each([
  ['https://service.example/help.html', 'allow-scripts allow-forms allow-popups allow-same-origin'],
  ['https://example.com/help', undefined],
  [`${location.origin}/files/upload/page.html`, 'allow-scripts allow-forms allow-popups'],
  ['javascript:alert(1)', undefined],
  ['file:///etc/hosts', undefined],
  ['', undefined],
])('%s is shown with the rights it may have', async (url, rights) => {
  config.commom_api_url = 'https://service.example/api'
  onTestFinished(() => void (config.commom_api_url = config.api_url))
  await openApp('pages/wxEmpLogin/web-view', { url })
  expect(document.querySelector('iframe')?.getAttribute('sandbox')?.trim()).toBe(rights)
})
