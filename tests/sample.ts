import { existsSync, mkdirSync, readFileSync, renameSync, rmdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { inject } from 'vitest'
import { sampleImage as make } from '../service/kernel/sample'

/** the day on which tests run, unless they choose another */
export const someday = '2026-12-22'

/** The sample data of a day. Making it takes a while, so one process does it, and the others wait for the file. */
export async function sampleImage(today: string): Promise<Buffer> {
  const file = join(inject('samples'), today)
  while (!existsSync(file)) {
    try {
      mkdirSync(`${file}.making`)
    } catch {
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 20) // works even if the test has stopped the clock
      continue
    }
    try {
      if (existsSync(file)) break
      writeFileSync(`${file}.part`, await make(today))
      renameSync(`${file}.part`, file)
    } finally {
      rmdirSync(`${file}.making`)
    }
  }
  return readFileSync(file)
}
