import { fork, type ChildProcess } from 'node:child_process'
import { request, type IncomingMessage, type ServerResponse } from 'node:http'
import { join } from 'node:path'
import { loginApi } from '../src/api/loginApi'
import { senderAddress } from './kernel/sender'
import { expiredAnswer } from './kernel/session'

const longestRun = 24 * 60 * 60_000
/**
 * How long the trial may take to begin, and may then stay silent, before it is ended as one that hangs. On a busy machine
 * it is only slow, since everybody else comes first.
 */
const patience = { beginning: 10 * 60_000, silence: 2 * 60_000 }

interface Running {
  process: ChildProcess
  port: Promise<number>
  kill(): void
}

/**
 * Runs the trial, where anybody has an administrator's rights, in a process of its own. The first visitor starts it,
 * and the worst that can happen there is its end.
 */
export function prepareTrial(folder: string) {
  let running: Running | undefined

  function begin(): Running {
    const child = fork(join(import.meta.dirname, 'trialProcess.ts'), [folder], {
      cwd: join(import.meta.dirname, '..'),
      env: { ...process.env, SMS_URL: '' }, // strangers send no messages that the company pays for
      execArgv: ['--import', 'tsx', '--max-old-space-size=256'],
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    })
    const forget = () => {
      if (running?.process === child) running = undefined
    }
    const kill = () => {
      forget()
      child.kill('SIGKILL')
    }
    const over = setTimeout(kill, longestRun).unref()
    let waiting = setTimeout(kill, patience.beginning).unref()
    const port = new Promise<number>((resolve, reject) => {
      child.on('message', (port: number) => {
        resolve(port)
        clearTimeout(waiting)
        waiting = setTimeout(kill, patience.silence).unref()
      })
      child.on('error', reject)
      child.on('exit', () => {
        reject(new Error('the trial has ended'))
        clearTimeout(over)
        clearTimeout(waiting)
        forget()
      })
    })
    port.catch(() => {}) // those who wait for the port get the error
    return (running = { process: child, port, kill })
  }

  /** Passes a request on to the trial, and its answer back, without buffering them. */
  async function answer(incoming: IncomingMessage, response: ServerResponse) {
    // visitors who return after its end have to start again
    const answerEnded = () => (response.headersSent ? response.destroy() : sendAnswer(response, expiredAnswer))
    const begins = incoming.url!.split('?')[0]!.endsWith(loginApi.appTestLogin.path)
    const current = running ?? (begins ? begin() : undefined)
    if (!current) return answerEnded()
    try {
      const port = await current.port
      if (response.destroyed) return // the visitor has left meanwhile, and nothing would end the request
      const { method, url: path, headers } = incoming
      const from = senderAddress(incoming.socket, [headers['x-forwarded-for']].flat().join())
      // each on its own connection: one with a refused upload is closed, which would sign out the next visitor on it
      const options = { port, method, path, headers: { ...headers, 'x-forwarded-for': from }, agent: false }
      const onward = request(options, (answered) => {
        response.writeHead(answered.statusCode!, answered.headers)
        answered.on('error', answerEnded).pipe(response)
      })
      response.on('close', () => onward.destroy())
      incoming.pipe(onward.on('error', answerEnded))
    } catch {
      answerEnded()
    }
  }
  return { answer, end: () => running?.kill() }
}

function sendAnswer(response: ServerResponse, answer: object) {
  const headers = { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' }
  response.writeHead(200, { ...headers, 'content-type': 'application/json', connection: 'close' })
  response.end(JSON.stringify(answer))
}
