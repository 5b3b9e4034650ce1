import {
  accessSync,
  chmodSync,
  constants,
  existsSync,
  mkdirSync,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { createServer, type RequestListener, type Server } from 'node:http'
import { isIPv6 } from 'node:net'
import { dirname, join } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import dayjs from 'dayjs'
import type { Context } from 'hono'
import { etag } from 'hono/etag'
import { copyLatest, copyToday } from './copies'
import { createService, type Service } from './kernel/app'
import { unfinishedFolder } from './kernel/files'
import { serverTimeouts } from './kernel/limits'
import { sampleImage } from './kernel/sample'
import { CannotStart, Store } from './kernel/store'
import { changeSamplePasswords, endTrials, installationPassword, operatorPassword } from './samplePeople'
import { prepareTrial } from './trial'

interface ServerOptions {
  port?: number
  /** folder of records and uploads; without it all is lost when the service ends */
  data?: string
  /** the built app, served beside the service */
  dist?: string
  /** makes the sample data of a day */
  sample?: (today: string) => Promise<Buffer>
  /** the day on which the service starts, for tests */
  today?: string
}

/**
 * The content security policy. Only the app's own scripts run, even if a text contains others. The scanner is
 * WebAssembly. Requests and pictures may go to another service, a map or a team's private server; web pages open in a
 * frame of their own.
 */
const contentPolicy = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data:",
  'img-src * data: blob:',
  'media-src * blob:',
  'connect-src * data: blob:',
  'frame-src *',
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self'",
  "frame-ancestors 'self'",
].join('; ')

const host = () => process.env.HOST || '127.0.0.1' // an empty `HOST` would let everybody in

function listen(port: number, answer?: RequestListener) {
  return new Promise<Server>((resolve, reject) => {
    const started = createServer(serverTimeouts, answer)
    // a phone that loses its connection doesn't close it, and its upload would block others for half an hour
    started.timeout = 2 * 60_000
    started.listen(port, host(), () => resolve(started))
    started.on('error', (error: NodeJS.ErrnoException) => {
      const taken = error.code === 'EADDRINUSE'
      reject(taken ? new CannotStart(`Port ${port} is in use. Choose another in .env.local: PORT=${port + 1}`) : error)
    })
  })
}

/** Refuses an unusable port or `HOST` before the app is built, which takes a minute. */
export const checkPort = async (port: number) => void (await listen(port)).close()

/** Starts the service on a port of this machine, the first time with sample data. */
export async function startServer({ port = 0, data, dist = 'dist', sample = sampleImage, today }: ServerOptions = {}) {
  const service = await openRecords(sample, data, today)
  // an asset's name changes with its content; all else has to be checked at each start of the app
  const keep = (path: string) => (path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache')
  const onFound = (_: string, c: Context) => {
    c.header('cache-control', keep(c.req.path))
    c.header('content-security-policy', contentPolicy)
  }
  service.app.use('/sw.js', etag()) // phones ask for it again and again
  service.app.use('*', serveStatic({ root: dist, onFound }))
  const trial = data ? prepareTrial(join(data, 'trial')) : undefined
  const answer = getRequestListener(service.app.fetch)
  const shownHost = ['127.0.0.1', '0.0.0.0', '::'].includes(host())
    ? 'localhost'
    : isIPv6(host())
      ? `[${host()}]`
      : host()
  const server = await listen(port, (incoming, response) => {
    if (trial && incoming.url!.startsWith('/trial/')) void trial.answer(incoming, response)
    else void answer(incoming, response)
  }).catch((error) => {
    service.close()
    throw error
  })
  const used = (server.address() as { port: number }).port
  const copying =
    data &&
    setInterval(() => {
      copyToday(service.root, data)
      void copyLatest(service.root, data)
    }, 60 * 60_000)
  // not at once: a service that fails again and again would do nothing but copy
  const firstCopy = data && setTimeout(() => void copyLatest(service.root, data), 60_000)
  return {
    service,
    trial,
    port: used,
    url: `http://${shownHost}:${used}`,
    close() {
      clearInterval(copying)
      clearTimeout(firstCopy)
      server.closeAllConnections()
      server.close()
      trial?.end()
      service.close()
    },
  }
}

/** Refuses files and folders that the service can't write, such as a copy of the records that root has put in place. */
export function checkFileOwner(...paths: string[]) {
  for (const path of paths)
    try {
      if (existsSync(path)) accessSync(path, constants.R_OK | constants.W_OK)
    } catch {
      throw new CannotStart(`${path} has to belong to the user who runs the service.`)
    }
}

/**
 * Refuses unusable records before the app is built: damaged ones, and those of another user or service. If only copies
 * are left, as on a new machine, new sample data would soon replace the latest copy.
 */
export function checkRecords(data: string) {
  const db = join(data, 'marbeck.db')
  const copies = join(data, 'copies')
  const others = ['marbeck.db-wal', 'upload', 'trial', 'password', 'password-operator'].map((name) => join(data, name))
  checkFileOwner(data, db, copies, ...others)
  if (existsSync(db)) new Store(db).close()
  else if (existsSync(copies) && readdirSync(copies).some((name) => name.endsWith('.db')))
    throw new CannotStart(`${db} is missing. SERVER.md tells how to go back to a copy of the records.`)
}

async function openRecords(sample: typeof sampleImage, data?: string, day?: string): Promise<Service> {
  const today = day ?? dayjs().format('YYYY-MM-DD')
  if (!data)
    return createService({ db: await sample(today), files: join(import.meta.dirname, '../var/tmp'), today: day })
  mkdirSync(data, { recursive: true })
  chmodSync(data, 0o700) // only for the user who runs the service
  const db = join(data, 'marbeck.db')
  if (!existsSync(db)) {
    // complete or not at all, even if the service is ended meanwhile
    const made = join(data, unfinishedFolder, `${process.pid}.db`)
    mkdirSync(dirname(made), { recursive: true })
    writeFileSync(made, await sample(today))
    if (!existsSync(db)) {
      rmSync(`${db}-wal`, { force: true }) // left from deleted records
      renameSync(made, db)
    }
  }
  const service = await createService({ db, files: data })
  // unfinished copies may take the space that new ones need
  for (const left of [unfinishedFolder, 'copies/unfinished', 'copies/unfinished-steps'])
    rmSync(join(data, left), { recursive: true, force: true })
  copyToday(service.root, data)
  changeSamplePasswords(service.root, installationPassword(data), () => operatorPassword(data))
  endTrials(service.root)
  return service
}
