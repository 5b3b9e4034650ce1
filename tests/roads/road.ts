import { chromium, type Browser } from 'playwright-core'
import { inject, onTestFinished } from 'vitest'
import { startServer } from '../../service/main'
import { openBrowserApp, type BrowserApp } from '../browser'
import { sampleImage, someday } from '../sample'
import type { Login } from '../signIn'

let browser: Promise<Browser> | undefined

/** Starts a service with the built app, on the same day for all tests. Its sample data differs from day to day. */
export async function openServer({ dist = inject('dist'), sample = sampleImage } = {}) {
  const server = await startServer({ dist, sample, today: someday })
  onTestFinished(() => server.close())
  return { ...server, ahead: server.service.clock.time.diff() }
}

/** Opens the built app in a phone's browser, with a service and sample records of its own. */
export async function openRoad(
  path?: string,
  as?: Login,
  { keeps = false, ...options }: { keeps?: boolean } & Parameters<typeof openServer>[0] = {},
) {
  browser ??= chromium.connect(inject('browser'))
  const server = await openServer(options)
  async function openPhone(path?: string, as?: Login, url = server.url) {
    const app = await openBrowserApp(await browser!, { url, path, as, keeps, ahead: server.ahead })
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
