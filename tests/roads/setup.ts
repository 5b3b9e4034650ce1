import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { build } from '../../bin/build'
import { startBrowser } from '../browser'

declare module 'vitest' {
  interface ProvidedContext {
    browser: string
    dist: string
  }
}

/** All roads walk in one browser, on the app as it is delivered. */
export default async function setup(project: TestProject) {
  const dist = mkdtempSync(join(tmpdir(), 'marbeck-'))
  await build(dist)
  const browser = await startBrowser()
  project.provide('browser', browser.wsEndpoint())
  project.provide('dist', dist)
  return async () => {
    await browser.close()
    rmSync(dist, { recursive: true })
  }
}
