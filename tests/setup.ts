import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    samples: string
  }
}

/** Makes the folder for the sample data, which all test files share, and for what tests store. */
export default function setup(project: TestProject) {
  const folder = mkdtempSync(join(tmpdir(), 'marbeck-'))
  const clear = () => rmSync(folder, { recursive: true, force: true })
  project.provide('samples', folder)
  project.onTestsRerun(() => {
    clear()
    mkdirSync(folder)
  })
  return clear
}
