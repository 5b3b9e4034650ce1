// @vitest-environment node
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { expect, test } from 'vitest'

/** `true` makes the shell stay between, as it does under npm on Debian. */
const service = 'node --import ./bin/parent.js -e "console.log(1); setTimeout(() => {}, 100000)"; true'

test.skipIf(process.platform === 'win32')(
  'the service ends with the shell that started it, and not before',
  async () => {
    const shell = spawn(service, { cwd: join(import.meta.dirname, '..'), shell: true })
    await once(shell.stdout, 'data')
    await pause(1200)
    expect(shell.exitCode).toBeNull()
    shell.kill()
    await once(shell, 'close') // waits for the service, too, which writes to the same output
  },
)
