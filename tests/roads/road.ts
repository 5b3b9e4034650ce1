import { chromium, type Browser } from 'playwright-core'
import { inject, onTestFinished } from 'vitest'
import { startServer } from '../../service/main'
import { openBrowserApp } from '../browser'
import type { Login } from '../signIn'

let browser: Promise<Browser> | undefined

/** The built app in a phone's browser, with a service and sample records of its own. */
export async function openRoad(path?: string, as?: Login) {
  browser ??= chromium.connect(inject('browser'))
  const server = await startServer({ dist: inject('dist') })
  const app = await openBrowserApp(await browser, { url: server.url, path, as })
  onTestFinished(async () => {
    await app.close()
    server.close()
  })
  return app
}
