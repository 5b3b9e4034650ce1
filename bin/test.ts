/** `npm test`: a line for each check that passes, and the whole output of those that fail. */
import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { installChromium, installWebkit } from './browsers'
import { buildIfOld, root } from './build'

/**
 * The closing sums add up both fields over all steps, and a single failure makes the exit code 1.
 */
interface Result {
  passed: number
  failed: number
}
const cache = join(root, 'node_modules/.cache')
mkdirSync(cache, { recursive: true })

/**
 * Gathers both output streams of a tool in one string. The promise resolves whatever the exit code
 * is; a tool ended by a signal has the code null and so isn't ok. Colours follow the terminal of
 * this process, since the tool itself writes only into pipes.
 */
function run(command: string, ...args: string[]) {
  const child = spawn(join(root, 'node_modules/.bin', command), args, {
    cwd: root,
    env: { ...process.env, NODE_ENV: 'test', [process.stdout.isTTY ? 'FORCE_COLOR' : 'NO_COLOR']: '1' },
  })
  let output = ''
  child.stdout.on('data', (data) => (output += data))
  child.stderr.on('data', (data) => (output += data))
  // Waits for `close` instead of `exit`, as only then have both streams delivered everything.
  return new Promise<{ ok: boolean; output: string }>((done) =>
    child.on('close', (code) => done({ ok: code === 0, output })),
  )
}

async function step(name: string, work: () => Promise<Result & { output: string }>) {
  console.log(`… ${name}`)
  const began = performance.now()
  // An error in the work becomes one failure with its text as output, so the steps beside it still
  // finish and are counted.
  const { passed, failed, output } = await work().catch((error) => ({ passed: 0, failed: 1, output: String(error) }))
  const seconds = ((performance.now() - began) / 1000).toFixed(1)
  if (failed) console.log(`\n${output.trim()}\n`)
  console.log(`${failed ? '✗' : '✓'} ${name}: ${passed} passed${failed ? `, ${failed} failed` : ''} (${seconds} s)`)
  return { passed, failed }
}

/**
 * Counts the whole command as one check, however many faults it prints.
 */
const check = (name: string, command: string, ...args: string[]) =>
  step(name, async () => {
    const { ok, output } = await run(command, ...args)
    return { passed: Number(ok), failed: Number(!ok), output }
  })

const vitest = (name: string, ...args: string[]) =>
  step(name, async () => {
    const report = join(cache, `${name}.json`)
    // A report left by an earlier run would otherwise pass for the result of this one when vitest
    // writes none.
    rmSync(report, { force: true })
    const { ok, output } = await run(
      'vitest',
      'run',
      '--silent=passed-only',
      '--reporter=default',
      '--reporter=json',
      `--outputFile=${report}`,
      ...args,
    )
    if (!existsSync(report)) return { passed: 0, failed: 1, output } // vitest was killed, or never began
    // If vitest exits with 1 while the report has 0 failed tests, this gives 1; 3 failed tests
    // stay 3.
    const { numPassedTests: passed, numFailedTests: failed } = JSON.parse(readFileSync(report, 'utf8'))
    // a file that doesn't load has no failed tests
    return { passed, failed: ok ? failed : Math.max(1, failed), output }
  })

/**
 * Starts at once, beside the checks below, and is awaited before the browser tests.
 */
const browsers = installChromium().then(installWebkit)
const built = buildIfOld().catch(() => {}) // the browser tests report the fault
const results = await Promise.all([
  check('lint', 'eslint', '.', '--cache', `--cache-location=${join(cache, 'eslint/')}`),
  check('types', 'vue-tsc', '--incremental', '--tsBuildInfoFile', join(cache, 'types.json')),
  vitest('pages'),
])
// the browser tests need the machine for themselves
await Promise.all([browsers, built])
results.push(await vitest('roads', '--config=tests/roads/vitest.config.ts'))
const sum = (of: keyof Result) => results.reduce((total, result) => total + result[of], 0)
console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`)
// Sets the code without ending the process, so that pending output is still written.
process.exitCode = sum('failed') ? 1 : 0
