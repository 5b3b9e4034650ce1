// @vitest-environment node
import { spawnSync } from 'node:child_process'
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

/**
 * Runs `bin/packages.js` in temporary folders and checks that installed packages give way only to
 * a complete new set. `openFolder` prepares version 1 with a lock file for version 2, and
 * `install` returns the exit status, the version in place and the remaining package folders.
 */
const database = 'node_modules/better-sqlite3'
const lock = (version: string) => JSON.stringify({ packages: { '': {}, [database]: { version } } })

/**
 * Makes a folder with packages of one version and the lock file of the next, in which `npm` runs a script of the test.
 */
function openFolder(npm: string) {
  const folder = mkdtempSync(join(tmpdir(), 'packages-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  mkdirSync(join(folder, database), { recursive: true })
  const files = {
    npm: `#!/bin/sh\n${npm}`,
    'package.json': '{}',
    'package-lock.json': lock('2'),
    'node_modules/.package-lock.json': lock('1'),
    [`${database}/package.json`]: '{"version":"1"}',
    [`${database}/index.js`]: 'module.exports = class {}',
  }
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text)
  // Without the right to execute it, the shell script couldn't be started as `npm`.
  chmodSync(join(folder, 'npm'), 0o700)
  return folder
}

function install(folder: string) {
  // The folder comes first in `PATH`, so its `npm` is found before the real one.
  const env = { ...process.env, PATH: `${folder}:${process.env.PATH}`, npm_lifecycle_event: 'prestart' }
  const { status } = spawnSync(process.execPath, [join(import.meta.dirname, '../bin/packages.js')], {
    cwd: folder,
    env,
  })
  // Lists leftovers as well, so a temporary folder that isn't cleared away fails the test.
  const left = readdirSync(folder).filter((name) => name.startsWith('node_modules'))
  return [status, readFileSync(join(folder, database, 'package.json'), 'utf8').trim(), left]
}

/**
 * The copied lock file already names version 2, although the package folder has no files.
 */
const empty = `mkdir -p ${database} && cp package-lock.json node_modules/.package-lock.json`
const whole = `${empty} && echo '{"version":"2"}' > ${database}/package.json && echo 'module.exports = class {}' > ${database}/index.js`

test.skipIf(process.platform === 'win32').each([
  ['installs all', whole, 0, '{"version":"2"}'],
  ['fails', `${whole}; exit 1`, 1, '{"version":"1"}'],
  ['reports a success, but leaves empty folders', empty, 1, '{"version":"1"}'],
])('packages are replaced only by complete ones: npm %s', (_, npm, status, version) => {
  expect(install(openFolder(npm))).toEqual([status, version, ['node_modules']])
})

test.skipIf(process.platform === 'win32')('packages are restored after an installation that was killed', () => {
  const folder = openFolder('exit 1')
  mkdirSync(join(folder, 'node_modules.new-killed'))
  // The only copy of version 1 now lies inside the unfinished folder, and `node_modules` is gone.
  renameSync(join(folder, 'node_modules'), join(folder, 'node_modules.new-killed/former'))
  const others = [`node_modules.new-${process.pid}-busy`, 'node_modules.old'] // of a living process, and a copy
  for (const name of others) mkdirSync(join(folder, name))
  // The status is 1 because `npm` fails again, yet version 1 is back.
  expect(install(folder)).toEqual([1, '{"version":"1"}', ['node_modules', ...others]])
})
