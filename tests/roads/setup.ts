import type { TestProject } from 'vitest/node'
import { buildIfOld } from '../../bin/build'
import { startBrowser } from '../browser'

declare module 'vitest' {
  interface ProvidedContext {
    browser: string
    dist: string
  }
}

/** All roads walk in one browser, on the app as it is delivered. */
export default async function setup(project: TestProject) {
  project.provide('dist', await buildIfOld())
  const browser = await startBrowser()
  project.provide('browser', browser.wsEndpoint())
  return () => browser.close()
}
