import type { TestProject } from 'vitest/node'
import { buildIfOld } from '../../bin/build'
import { startBrowser } from '../browser'

declare module 'vitest' {
  interface ProvidedContext {
    browser: string
    dist: string
  }
}

/** Runs all browser tests in one browser, on the built app. */
export default async function setup(project: TestProject) {
  project.provide('dist', await buildIfOld())
  const browser = await startBrowser()
  project.provide('browser', browser.wsEndpoint())
  return () => browser.close()
}
