// @vitest-environment node
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'

const service = 'node --import ./bin/parent.js -e "console.log(1); setTimeout(() => {}, 20000)"; echo ended'
/** Starts it through a shell, as npm does. */
const starter = `require('child_process').spawn(${JSON.stringify(service)}, { shell: true, stdio: 'inherit' })`

test.runIf(process.platform === 'linux')(
  'the service ends with npm, also where that is ended by force, and not before',
  async () => {
    const npm = spawn(process.execPath, ['-e', starter], { cwd: join(import.meta.dirname, '..') })
    let said = ''
    npm.stdout.on('data', (data) => (said += data))
    await vi.waitFor(() => expect(said).toContain('1'), 30_000)
    await pause(1200)
    expect(said).not.toContain('ended')
    npm.kill('SIGKILL')
    await vi.waitFor(() => expect(said).toContain('ended'), 10_000)
  },
)
