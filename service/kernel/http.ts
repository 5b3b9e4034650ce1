import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { cors } from 'hono/cors'
import { most } from './files'
import { answers } from './serve'
import { expired, worldOf } from './session'
import { Refusal, type Records } from './world'

const failed = (msg: string) => ({ code: 500, msg })

/** Endpoints below `/testapi`, stored files below `/files`. */
export function http(root: Records, answer: (endpoint: string, body: object, token?: string) => unknown) {
  const app = new Hono()
  app.use(compress())
  app.use('/testapi/*', cors({ origin: '*', allowHeaders: ['token', 'Authorization', 'content-type'] }))
  app.use('/files/*', cors({ origin: '*' }))
  app.use('/testapi/*', bodyLimit({ maxSize: most, onError: (c) => c.json(failed('内容过大')) }))

  app.post('/testapi/api/upload/:kind{uploadPic|uploadFile}', upload)
  app.post('/testapi/api/newfunction/uploadTemplate', upload)
  async function upload(c: Context) {
    if (!worldOf(root, c.req.header('token'))) return c.json(expired)
    try {
      const { file } = await c.req.parseBody()
      if (!(file instanceof File)) return c.json(failed('没有收到文件'))
      const only = c.req.param('kind') === 'uploadPic' ? 'picture' : undefined
      return c.json({ code: 200, msg: root.files.save(new Uint8Array(await file.arrayBuffer()), file.name, only) })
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

  app.all('/testapi/*', async (c) => {
    const sent = c.req.method === 'GET' ? c.req.query() : parse(await c.req.text())
    if (!sent) return c.json(failed('请求的数据格式不正确'))
    const { endpoint, body } = meant(c.req.method, c.req.path.slice('/testapi'.length), sent)
    const answered = answer(endpoint, body, c.req.header('token'))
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
