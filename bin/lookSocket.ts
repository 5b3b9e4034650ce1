import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'

export const root = join(import.meta.dirname, '..')
/** A server made of other files than there are now is left alone, and ends by itself. */
const parts = ['bin/lookServer.ts', 'bin/localService.ts', 'tests/browser.ts', 'tests/signIn.ts', 'vite.config.ts']
const version = createHash('md5')
for (const part of [...parts, 'package-lock.json']) version.update(readFileSync(join(root, part)))

export const folder = join(root, 'node_modules/.cache', `look-${version.digest('hex').slice(0, 8)}`)
export const socket = join(folder, 'socket')
