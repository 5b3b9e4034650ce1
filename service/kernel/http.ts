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
import { Refusal, type Records } from './world'

const failed = (msg: string) => ({ code: 500, msg })

/** Files may be large. Records are small, but for the signatures and pictures that some hold as text. */
const atMost = (maxSize: number) => bodyLimit({ maxSize, onError: (c) => c.json(failed('内容过大，请减少图片后重试')) })
const [forFiles, forRecords] = [atMost(most), atMost(20 * 1024 * 1024)]
const limit: MiddlewareHandler = (c, next) =>
  (c.req.header('content-type')?.startsWith('multipart/') ? forFiles : forRecords)(c, next)

/** Who asks; a server in front of this one names them last. */
function sender(c: Context): string {
  const own = (c.env as Partial<HttpBindings> | undefined)?.incoming?.socket.remoteAddress ?? ''
  const near = /^(::1|(::ffff:)?127\..*)$/.test(own)
  return (near && c.req.header('x-forwarded-for')?.split(',').at(-1)?.trim()) || own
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
  app.use('/testapi/*', limit)

  app.post('/testapi/api/upload/:kind{uploadPic|uploadFile}', upload)
  app.post('/testapi/api/newfunction/uploadTemplate', upload)
  /** Stores a file and gives its path, or gives it to the area that answers, with what else was sent. */
  async function upload(c: Context) {
    const token = c.req.header('token')
    if (!worldOf(root, token)) return c.json(expired)
    try {
      const { file, ...fields } = await c.req.parseBody()
      if (!(file instanceof File)) return c.json(failed('没有收到文件'))
      const only = c.req.param('kind') === 'uploadPic' ? 'picture' : undefined
      const path = root.files.save(new Uint8Array(await file.arrayBuffer()), file.name, only)
      const endpoint = `POST ${c.req.path.slice('/testapi'.length)}`
      if (!answers.has(endpoint)) return c.json({ code: 200, msg: path })
      return c.json(answer(endpoint, { ...fields, path }, token) as object)
    } catch (error) {
      return c.json(failed(error instanceof Refusal ? error.message : '上传失败'))
    }
  }

  // documents made by the service are fetched from its own address
  app.on('GET', ['/files/*', '/testapi/files/*'], (c) => {
    const file = root.files.read(decode(c.req.path.replace(/^.*?\/files\//, '')))
    if (!file) return c.notFound()
    return c.body(file.bytes, 200, {
      'content-type': file.type,
      'cache-control': 'max-age=86400',
      'x-content-type-options': 'nosniff',
      'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    })
  })

  app.get('/testapi', (c) => c.body(null)) // phones whose line was lost look whether it is back
  app.all('/testapi/*', async (c) => {
    const sent = c.req.method === 'GET' ? c.req.query() : parse(await c.req.text())
    if (!sent) return c.json(failed('请求的数据格式不正确'))
    const { endpoint, body } = meant(c.req.method, c.req.path.slice('/testapi'.length), sent)
    if (endpoint === address(loginApi.appLogin)) await prepareLogin(root, body as Record<string, unknown>)
    const answered = answer(endpoint, body, c.req.header('token'), sender(c), Boolean(c.req.query('again')))
    return typeof answered === 'string' ? c.text(answered) : c.json(answered as object)
  })
  return app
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
  try {
    const body: unknown = JSON.parse(text || '{}')
    return body && typeof body === 'object' ? body : undefined
  } catch {
    return undefined
  }
}
