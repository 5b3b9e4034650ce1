/**
 * npm run look -- 'pagesB/rentContarct/index?status=2' [picture.png]
 *
 * Saves a picture of a page as a phone shows it, and prints what went wrong on it. The first call starts a server that
 * answers the next ones quickly and ends when nobody has called it for a while.
 */
import { spawn } from 'node:child_process'
import { mkdirSync, openSync } from 'node:fs'
import { request } from 'node:http'
import { resolve } from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { installChromium } from './browsers'
import { folder, socket } from './lookSocket'

const { positionals, tokens, values } = parseArgs({
  allowPositionals: true,
  tokens: true,
  options: {
    as: { type: 'string', default: 'admin' }, // member, operator, none
    tap: { type: 'string', multiple: true }, // 新增合约
    type: { type: 'string', multiple: true }, // 请输入姓名=张三
    full: { type: 'boolean' }, // the whole page, however long
    large: { type: 'boolean' }, // a small phone whose system text is set to 130 %
    keep: { type: 'string' }, // continues with the records of the last call with this name
  },
})
const [path = 'pages/index/index', picture = '/tmp/look.png'] = positionals
const steps = tokens.flatMap((token) =>
  token.kind === 'option' && (token.name === 'tap' || token.name === 'type') ? [[token.name, token.value]] : [],
)
const call = JSON.stringify({ ...values, path, steps, picture: resolve(picture) })

const ask = () =>
  new Promise<string>((done, failed) => {
    request({ socketPath: socket, method: 'POST' }, (answer) => text(answer).then(done, failed))
      .on('error', failed)
      .end(call)
  })

async function start() {
  await installChromium()
  mkdirSync(folder, { recursive: true })
  const log = openSync(`${folder}/look.log`, 'a')
  const server = resolve(import.meta.dirname, 'lookServer.ts')
  spawn(process.execPath, ['--import', 'tsx', server], { detached: true, stdio: ['ignore', log, log] }).unref()
  for (let tries = 0; tries < 150; tries++) {
    await pause(100)
    const answer = await ask().catch(() => undefined)
    if (answer !== undefined) return answer
  }
  throw new Error(`No answer; see ${folder}/look.log`)
}

console.log(await ask().catch(start))
