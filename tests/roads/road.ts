import { chromium, type Browser } from 'playwright-core'
import { inject, onTestFinished } from 'vitest'
import { startServer } from '../../service/main'
import { openBrowserApp, type BrowserApp } from '../browser'
import { sampleImage } from '../sample'
import type { Login } from '../signIn'

let browser: Promise<Browser> | undefined

/** Opens the built app in a phone's browser, with a service and sample records of its own. */
export async function openRoad(
  path?: string,
  as?: Login,
  { keeps = false, dist = inject('dist'), sample = sampleImage } = {},
) {
  browser ??= chromium.connect(inject('browser'))
  const server = await startServer({ dist, sample })
  onTestFinished(() => server.close())
  async function openPhone(path?: string, as?: Login, url = server.url) {
    const app = await openBrowserApp(await browser!, { url, path, as, keeps })
    onTestFinished(app.close)
    return app
  }
  /** `openPhone` opens another phone with the same records */
  return { ...(await openPhone(path, as)), openPhone, server }
}

export async function tapAll({ tap }: BrowserApp, ...texts: string[]) {
  for (const text of texts) await tap(text)
}

/** A picture to upload. */
export const voucher = {
  name: 'voucher.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}
