import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'

export const root = join(import.meta.dirname, '..')

const parts = ['bin/lookServer.ts', 'bin/localService.ts', 'tests/browser.ts', 'tests/signIn.ts', 'vite.config.ts']

/** The folder of a server with the current code. Servers with older code have others, and so aren't used any more. */
export function folderNow() {
  const version = createHash('md5')
  for (const part of [...parts, 'package-lock.json']) version.update(readFileSync(join(root, part)))
  return join(root, 'node_modules/.cache', `look-${version.digest('hex').slice(0, 8)}`)
}

export const folder = folderNow()
export const socket = join(folder, 'socket')
