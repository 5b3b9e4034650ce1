import { Hono, type Context } from 'hono'
import { compress } from 'hono/compress'
import { cors } from 'hono/cors'
import { getPath as pathOf } from 'hono/utils/url'
import type { Answer } from '../../src/api/endpoints'
import { loginApi } from '../../src/api/loginApi'
import { deliverCodes } from './codes'
import { readForm, receiveUpload } from './form'
import { isUnwieldy, limitRequests, mostText } from './limits'
import { prepareLogin } from './passwords'
import { requestSender } from './sender'
import { endpointAddress, failedAnswer, Page, servedEndpoints } from './serve'
import { askerOf, expiredAnswer, worldOf } from './session'
import { turns } from './turns'
import { trimIdentifiers, wrongShape } from './values'
import { Refusal, type Records } from './world'

/** Private servers are called without a prefix, and the trial with `/trial`: both are answered like `/testapi`. */
const getPath = (request: Request) =>
  pathOf(request)
    .replace(/^\/trial\//, '/')
    .replace(/^\/(api|app)\//, '/testapi$&')

/** The content security policy of web pages for strangers, and of stored pictures and texts: no scripts run in them. */
const pagePolicy = "default-src 'none'; style-src 'unsafe-inline'; img-src 'self'"

/** The HTTP server: endpoints below `/testapi`, stored files below `/files`. */
export function httpApp(
  root: Records,
  answer: (endpoint: string, body: object, token?: string, from?: string, once?: string) => unknown,
) {
  const inTurn = turns()
  const app = new Hono({ getPath })
  app.use(compress())
  // An app that one server has delivered is also used with the private servers of teams. The login is in a header, not in
  // a cookie, so pages from elsewhere can't use it.
  app.use('/testapi/*', cors({ origin: '*', allowHeaders: ['token', 'Authorization', 'content-type'] }))
  app.use('/files/*', cors({ origin: '*' }))
  app.use('/testapi/*', limitRequests(root))
  app.onError((error, c) => {
    const brokenOff = 'code' in error && error.code === 'ECONNRESET' // the client will repeat the request
    if (!brokenOff) console.error(error)
    return c.text('Internal Server Error', 500)
  })

  app.post('/testapi/api/upload/:kind{uploadPic|uploadFile}', upload)
  app.post('/testapi/api/newfunction/:kind{uploadTemplate}', upload)
  /** Stores an upload and answers its path, or passes it with the other fields to the area that serves the endpoint. */
  async function upload(c: Context) {
    const token = c.req.header('token')
    const w = worldOf(root, token)
    if (!w) return c.json(expiredAnswer)
    try {
      const { file, fields } = readForm(c.req.header('content-type'), await receiveUpload(c)) ?? {}
      if (!file) return c.json(failedAnswer('没有收到文件'))
      const only = ({ uploadPic: 'picture', uploadTemplate: 'document' } as const)[c.req.param('kind') ?? '']
      root.files.beginRequest(askerOf(w, requestSender(c)), root.today) // other requests may have run since
      const path = root.files.save(file.bytes, file.name, only, false)
      await root.files.flushSaved(path)
      const endpoint = `POST ${c.req.path.slice('/testapi'.length)}`
      if (!servedEndpoints.has(endpoint)) return c.json({ code: 200, msg: path })
      const answered = answer(endpoint, { ...fields, path }, token, requestSender(c)) as { code: number }
      if (answered.code !== 200) root.files.remove(path)
      return c.json(answered)
    } catch (error) {
      return c.json(failedAnswer(error instanceof Refusal ? error.message : '上传失败'))
    }
  }

  // Without a login: the public page of a room shows strangers its pictures, and pictures on pages can't send a header.
  // Uploads are protected by their random names. Documents that the service generates have addresses below its own.
  app.on('GET', ['/files/*', '/testapi/files/*'], (c) => {
    const found = root.files.read(decode(c.req.path.replace(/^.*?\/files\//, '')))
    if (!found) return c.notFound()
    const { type, file } = found
    const part = file && byteRange(file.size, c.req.header('range'))
    if (part && part.start > part.end) return c.body(null, 416, { 'content-range': `bytes */${file.size}` })
    return c.body(file?.read(part) ?? found.bytes, part ? 206 : 200, {
      'content-type': type,
      ...(file && { 'accept-ranges': 'bytes', 'content-length': String(part ? part.end + 1 - part.start : file.size) }),
      ...(part && { 'content-range': `bytes ${part.start}-${part.end}/${file.size}` }),
      'cache-control': `private, max-age=86400${part ? ', no-transform' : ''}`, // compressed parts could not be joined
      'x-content-type-options': 'nosniff',
      // browsers apply it to their own viewers of documents and videos, too, which then stay empty
      ...(!/^(application|video)\//.test(type) && { 'content-security-policy': pagePolicy }),
    })
  })

  app.get('/testapi', (c) => c.body(null)) // phones that have lost the connection check whether it is back
  app.all('/testapi/*', async (c) => {
    const { once, ...query } = c.req.query()
    const sent = c.req.method === 'GET' ? query : parse(await c.req.text())
    if (!sent) return c.json(failedAnswer(wrongShape))
    trimIdentifiers(sent as Record<string, unknown>)
    const { endpoint, body } = findEndpoint(c.req.method, c.req.path.slice('/testapi'.length), sent)
    const token = c.req.header('token')
    const from = requestSender(c)
    const prepare = async () => {
      if (endpoint === endpointAddress(loginApi.appLogin))
        await prepareLogin(root, body as Record<string, unknown>, from)
    }
    const work = () => {
      const answered = answer(endpoint, body, token, from, once)
      return { answered, text: JSON.stringify(answered), delivery: deliverCodes(root) }
    }
    const hasLeft = () => !once && c.req.raw.signal.aborted // submissions are carried out even if the client has gone
    const done = await inTurn(askerOf(worldOf(root, token), from), endpoint, work, prepare, hasLeft)
    if (!done) return c.body(null)
    const { answered, text, delivery } = done
    const { fault, notice = fault } = await delivery // after the turn, so that nobody else waits
    if (fault && !(answered as Answer).data) return c.json(failedAnswer(fault)) // a record is answered all the same
    if (notice) return c.json({ ...(answered as object), notice })
    if (typeof answered === 'string') return c.text(answered)
    if (answered instanceof Page)
      return c.html(answered.html, 200, { 'cache-control': 'no-store', 'content-security-policy': pagePolicy })
    if (text.length > mostText) return c.json(failedAnswer('数据过多，请缩小查询范围'))
    return c.body(text, 200, { 'content-type': 'application/json' })
  })
  return app
}

/** The requested range of bytes. Seeking in videos needs it, and iPhones play none without it. */
function byteRange(size: number, range = '') {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? []
  if (from) return { start: Number(from), end: Math.min(Number(to || Infinity), size - 1) }
  if (to) return { start: Math.max(0, size - Number(to)), end: size - 1 }
}

/** Finds the endpoint of a path. The last segment of some paths is an argument. */
function findEndpoint(method: string, path: string, body: object) {
  const endpoint = `${method} ${path}`
  const folder = path.slice(0, path.lastIndexOf('/') + 1)
  if (servedEndpoints.has(endpoint) || !servedEndpoints.has(`${method} ${folder}`)) return { endpoint, body }
  return { endpoint: `${method} ${folder}`, body: { id: decode(path.slice(folder.length)) } }
}

function decode(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Parses a JSON object or array; undefined for anything else. */
function parse(text: string): object | undefined {
  if (isUnwieldy(text)) return
  try {
    const body: unknown = JSON.parse(text || '{}')
    return body && typeof body === 'object' ? body : undefined
  } catch {
    return undefined
  }
}
