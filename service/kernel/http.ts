import type { HttpBindings } from '@hono/node-server'
import { Hono, type Context, type MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { cors } from 'hono/cors'
import { getPath as pathOf } from 'hono/utils/url'
import { loginApi } from '../../src/api/loginApi'
import { most } from './files'
import { address, answers } from './serve'
import { expired, prepareLogin, worldOf } from './session'
import { takeTrialSpace, trialIsOver } from './trial'
import { inTurn } from './turns'
import { identify, unwieldy } from './values'
import { Refusal, type Records } from './world'

const failed = (msg: string) => ({ code: 500, msg })

const kB = 1024
const MB = kB * kB
const tooLarge = failed('内容过大，请减少图片后重试')
const atMost = (maxSize: number, answer: object = tooLarge) => bodyLimit({ maxSize, onError: (c) => c.json(answer) })

/** what a login needs, and most forms */
const little = 16 * kB
/** Files may be large. Records are small, but for the signatures and pictures that some hold as text. */
const limits = { file: atMost(most), record: atMost(20 * MB), stranger: atMost(little, expired) }
const isUpload = /\/upload(Pic|File|Template)$/

/** Looks at who asks before it reads what they send. */
function limit(root: Records): MiddlewareHandler {
  /** of each user, how much is being sent: all of it lies in the memory until it has come whole */
  const coming = new Map<string, number>()
  return async (c, next) => {
    const w = worldOf(root, c.req.header('token'))
    if (!w) return limits.stranger(c, next)
    const size = sizeOf(c)
    const uploads = isUpload.test(c.req.path)
    // what small requests leave is counted when they are answered
    if (w.user.trial && (uploads || size > little) && !takeTrialSpace(root, size)) return c.json(failed(trialIsOver))

    const { id } = w.user
    const others = coming.get(id) ?? 0
    const all = others + Math.min(size, most)
    if (others && all > 3 * most) return c.json(failed('正在上传的内容过多，请稍后再试'))
    coming.set(id, all)
    try {
      return await limits[uploads ? 'file' : 'record'](c, next)
    } finally {
      const left = coming.get(id)! - (all - others)
      if (left) coming.set(id, left)
      else coming.delete(id)
    }
  }
}

/** What a request sends, as far as that is told before. */
const sizeOf = ({ req }: Context) =>
  req.header('transfer-encoding') ? Infinity : Number(req.header('content-length') ?? 0)

/** Who asks; a server in front of this one names them last. */
function sender(c: Context): string {
  const own = (c.env as Partial<HttpBindings> | undefined)?.incoming?.socket.remoteAddress ?? ''
  const near = /^(::1|(::ffff:)?127\..*)$/.test(own)
  return line((near && c.req.header('x-forwarded-for')?.split(',').at(-1)?.trim()) || own)
}

/** Whose line it is: of IPv6, one line has all addresses that begin alike. Some servers name a port too. */
function line(address: string): string {
  const [old] = /\d+(\.\d+){3}/.exec(address) ?? []
  if (old) return old
  const [begin = [], end = []] = address
    .replace(/^\[|\].*$/g, '')
    .split('::')
    .map((part) => part.split(':').filter(Boolean))
  const zeros = Array<string>(Math.max(0, 8 - begin.length - end.length)).fill('0')
  return [...begin, ...zeros, ...end].slice(0, 4).join(':')
}

/** A private server is known by its address alone, so what is asked there is answered as below `/testapi`. */
const getPath = (request: Request) => pathOf(request).replace(/^\/(api|app)\//, '/testapi$&')

/** Endpoints below `/testapi`, stored files below `/files`. */
export function http(
  root: Records,
  answer: (endpoint: string, body: object, token?: string, from?: string, again?: boolean) => unknown,
) {
  const app = new Hono({ getPath })
  app.use(compress())
  app.use('/testapi/*', cors({ origin: '*', allowHeaders: ['token', 'Authorization', 'content-type'] }))
  app.use('/files/*', cors({ origin: '*' }))
  app.use('/testapi/*', limit(root))

  app.post('/testapi/api/upload/:kind{uploadPic|uploadFile}', upload)
  app.post('/testapi/api/newfunction/:kind{uploadTemplate}', upload)
  /** Stores a file and gives its path, or gives it to the area that answers, with what else was sent. */
  async function upload(c: Context) {
    const token = c.req.header('token')
    if (!worldOf(root, token)) return c.json(expired)
    try {
      if (!isForm(c.req.header('content-type'), await c.req.arrayBuffer())) return c.json(failed('没有收到文件'))
      const { file, ...fields } = await c.req.parseBody()
      if (!(file instanceof File)) return c.json(failed('没有收到文件'))
      const only = ({ uploadPic: 'picture', uploadTemplate: 'document' } as const)[c.req.param('kind') ?? '']
      const path = root.files.save(new Uint8Array(await file.arrayBuffer()), file.name, only)
      const endpoint = `POST ${c.req.path.slice('/testapi'.length)}`
      if (!answers.has(endpoint)) return c.json({ code: 200, msg: path })
      const answered = answer(endpoint, { ...fields, path }, token) as { code: number }
      if (answered.code !== 200) root.files.remove(path)
      return c.json(answered)
    } catch (error) {
      return c.json(failed(error instanceof Refusal ? error.message : '上传失败'))
    }
  }

  // documents made by the service are fetched from its own address
  app.on('GET', ['/files/*', '/testapi/files/*'], (c) => {
    const file = root.files.read(decode(c.req.path.replace(/^.*?\/files\//, '')))
    if (!file) return c.notFound()
    return c.body(file.large?.parts() ?? file.bytes, 200, {
      'content-type': file.type,
      ...(file.large && { 'content-length': String(file.large.size) }),
      'cache-control': 'max-age=86400',
      'x-content-type-options': 'nosniff',
      // nobody makes a call out of a sandbox, and only the service writes pages
      'content-security-policy': `default-src 'none'; style-src 'unsafe-inline'; img-src 'self'${file.type.startsWith('text/html') ? '' : '; sandbox'}`,
    })
  })

  app.get('/testapi', (c) => c.body(null)) // phones whose line was lost look whether it is back
  app.all('/testapi/*', async (c) => {
    const sent = c.req.method === 'GET' ? c.req.query() : parse(await c.req.text())
    if (!sent) return c.json(failed('请求的数据格式不正确'))
    identify(sent as Record<string, unknown>)
    const { endpoint, body } = meant(c.req.method, c.req.path.slice('/testapi'.length), sent)
    const token = c.req.header('token')
    const from = sender(c)
    // whoever asks for very much at once keeps only themselves waiting
    return inTurn(worldOf(root, token)?.user.id ?? from, async () => {
      if (endpoint === address(loginApi.appLogin)) await prepareLogin(root, body as Record<string, unknown>, from)
      const answered = answer(endpoint, body, token, from, Boolean(c.req.query('again')))
      if (typeof answered === 'string') return c.text(answered)
      const text = JSON.stringify(answered)
      if (text.length > 20 * MB) return c.json(failed('数据过多，请缩小查询范围'))
      return c.body(text, 200, { 'content-type': 'application/json' })
    })
  })
  return app
}

/** A file and what a form says of it. Taking apart millions of fields would keep everybody waiting. */
function isForm(type = '', sent: ArrayBuffer) {
  const [, border] = /^multipart\/form-data\b.*?;\s*boundary="?([^";]+)/i.exec(type) ?? []
  if (!border) return false
  const body = Buffer.from(sent)
  let parts = 0
  for (let at = body.indexOf(border); at >= 0 && parts <= 50; at = body.indexOf(border, at + border.length)) parts++
  return parts <= 50
}

/** The last part of some paths is an argument. */
function meant(method: string, path: string, body: object) {
  const endpoint = `${method} ${path}`
  const folder = path.replace(/[^/]+$/, '')
  if (answers.has(endpoint) || !answers.has(`${method} ${folder}`)) return { endpoint, body }
  return { endpoint: `${method} ${folder}`, body: { id: decode(path.slice(folder.length)) } }
}

function decode(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** A record or a list; undefined for anything else. */
function parse(text: string): object | undefined {
  if (unwieldy(text)) return
  try {
    const body: unknown = JSON.parse(text || '{}')
    return body && typeof body === 'object' ? body : undefined
  } catch {
    return undefined
  }
}
