import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { shiftClock } from './browser'
import { limits } from './limits'

const patience = limits.expect.poll.timeout

async function freePort() {
  const server = createServer().listen(0)
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

/**
 * Opens the app in WebKit, the engine of iPhones, on a virtual screen. Its clock is `ahead` milliseconds ahead. The
 * caller closes it.
 */
export async function openWebkit(url: string, ahead: number) {
  const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '390x844x24', '-nolisten', 'tcp'])
  const [display] = await once(screen.stdout, 'data')
  const port = await freePort()
  const env = { ...process.env, DISPLAY: `:${String(display).trim()}` }
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], { env, stdio: 'ignore' })

  async function call(path: string, body?: object, method = body ? 'POST' : 'GET') {
    const signal = AbortSignal.timeout(patience)
    const response = await fetch(`http://127.0.0.1:${port}${path}`, { method, body: JSON.stringify(body), signal })
    const { value } = (await response.json()) as { value: any }
    if (!response.ok) throw new Error(value.message)
    return value
  }
  /** Repeats `look` until it returns something. */
  async function until<T>(look: () => Promise<T>): Promise<NonNullable<T>> {
    for (const last = Date.now() + patience; ; await pause(50)) {
      const found = await look().catch((error) => {
        if (Date.now() > last) throw error
      })
      if (found) return found
      if (Date.now() > last) throw new Error(`not to be seen here: ${look}`)
    }
  }

  await until(() => call('/status'))
  const browser = { binary: '/usr/bin/python3', args: [join(import.meta.dirname, 'webkit.py'), shiftClock(ahead)] }
  const { sessionId } = await call('/session', {
    capabilities: { alwaysMatch: { timeouts: { script: patience }, 'webkitgtk:browserOptions': browser } },
  })
  const session = `/session/${sessionId}`
  await call(`${session}/url`, { url })

  /** Runs a function in the page, and returns its result, also of a promise. */
  const ask = <Args extends unknown[], T>(look: (...args: Args) => T, ...args: Args): Promise<Awaited<T>> =>
    call(`${session}/execute/async`, {
      script: `const [done, ...args] = [...arguments].reverse(); Promise.resolve((${look})(...args.reverse())).then(done)`,
      args,
    })
  /** The path of the last element with this name, since top elements come last in the document. */
  async function element(name: string) {
    const found = await until(() =>
      ask((name) => {
        const names = (one: HTMLElement) => [one.getAttribute('placeholder'), one.ariaLabel, one.textContent?.trim()]
        return [...document.body.querySelectorAll<HTMLElement>('*')]
          .filter((one) => one.checkVisibility() && names(one).includes(name))
          .at(-1)
      }, name),
    )
    return `${session}/element/${Object.values(found)[0]}`
  }
  return {
    ask,
    until: <Args extends unknown[], T>(look: (...args: Args) => T, ...args: Args) => until(() => ask(look, ...args)),
    async tap(name: string) {
      const found = await element(name)
      await pause(500) // an element that has just appeared ignores a quick tap
      await call(`${found}/click`, {})
    },
    type: async (name: string, text: string) => call(`${await element(name)}/value`, { text }),
    /** Opens a file of the service in the browser's own viewer, which is a frame. Later calls look into that. */
    async view(path: string) {
      await call(`${session}/url`, { url: url + path })
      await until(async () => (await call(`${session}/frame`, { id: 0 })) === null)
    },
    /** a picture of the screen, as a data URL */
    picture: async () => `data:image/png;base64,${await call(`${session}/screenshot`)}`,
    async close() {
      await call(session, undefined, 'DELETE').catch(() => {})
      driver.kill()
      screen.kill()
    },
  }
}
