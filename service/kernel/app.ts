import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { cors } from 'hono/cors'
import { areas, loadAreas } from './areas'
import { Clock } from './clock'
import { Files, most } from './files'
import { answers, Reply } from './serve'
import { worldOf } from './session'
import { Store } from './store'
import { Records, Refusal, type World } from './world'

export interface Options {
  /** the database: a file, an image of one, or nothing for one in memory */
  db?: string | Buffer
  files: string
  today?: string
}

export async function createService({ db = ':memory:', files, today }: Options) {
  await loadAreas()
  const store = new Store(db)
  const clock = new Clock()
  if (today) clock.set(today)
  const root = new Records(store, clock, new Files(files))

  store.transaction(() => areas.forEach((area) => area.start?.(root)))

  const begun = new Map<string, string>()
  /** The first request of a day does what the day brings with it. */
  function beginDay(w: World) {
    if (!w.member || begun.get(w.team) === w.today) return
    begun.set(w.team, w.today)
    for (const { daily } of areas) daily?.(w)
  }

  function answer(key: string, body: unknown, token?: string): unknown {
    const answering = answers.get(key)
    const path = key.split(' ')[1]
    if (!answering) {
      console.warn(`${key} is not answered`)
      return { code: 501, msg: `本地服务未实现 ${path}` }
    }
    const world = worldOf(root, token)
    if (!world && !answering.open) return { code: 555, msg: '登录已失效，请重新登录' }
    try {
      if (world) store.transaction(() => beginDay(world))
      const result = store.transaction(() => answering.handler(body as object, answering.open ? root : world))
      return result instanceof Reply ? result.body : { code: 200, msg: '操作成功', data: result ?? null }
    } catch (error) {
      if (error instanceof Refusal) return { code: error.code, msg: error.message }
      console.error(key, error)
      return { code: 500, msg: '系统处理失败' }
    }
  }

  const app = new Hono()
  app.use(compress())
  app.use('/testapi/*', cors({ origin: '*', allowHeaders: ['token', 'Authorization', 'content-type'] }))
  app.use('/files/*', cors({ origin: '*' }))
  app.use('/testapi/*', bodyLimit({ maxSize: most, onError: (c) => c.json({ code: 500, msg: '内容过大' }) }))

  app.post('/testapi/api/upload/:kind{uploadPic|uploadFile}', upload)
  app.post('/testapi/api/newfunction/uploadTemplate', upload)
  async function upload(c: import('hono').Context) {
    if (!worldOf(root, c.req.header('token'))) return c.json({ code: 555, msg: '登录已失效，请重新登录' })
    try {
      const { file } = await c.req.parseBody()
      if (!(file instanceof File)) return c.json({ code: 500, msg: '没有收到文件' })
      const only = c.req.param('kind') === 'uploadPic' ? 'picture' : undefined
      return c.json({ code: 200, msg: root.files.save(new Uint8Array(await file.arrayBuffer()), file.name, only) })
    } catch (error) {
      return c.json({ code: 500, msg: error instanceof Refusal ? error.message : '上传失败' })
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
    const path = c.req.path.slice('/testapi'.length)
    const key = `${c.req.method} ${path}`
    // the last part of two paths is an argument
    const parent = path.replace(/[^/]+$/, '')
    const own = !answers.has(key) && answers.has(`${c.req.method} ${parent}`)
    const body = c.req.method === 'GET' ? c.req.query() : parse(await c.req.text())
    if (!body) return c.json({ code: 500, msg: '请求的数据格式不正确' })
    const given = own ? { id: decode(path.slice(parent.length)) } : body
    const answered = answer(own ? `${c.req.method} ${parent}` : key, given, c.req.header('token'))
    return typeof answered === 'string' ? c.text(answered) : c.json(answered as object)
  })

  return {
    app,
    root,
    clock,
    fetch: (request: Request) => Promise.resolve(app.fetch(request)),
    /** An endpoint as a page would call it, signed in with this token. */
    answer,
    /** What the user with this token sees. */
    world: (token: string): World | undefined => worldOf(root, token),
    /** A record that the sample data marked for others to build on. */
    sample: (name: string): string => root.by('SampleKey', 'name', name)[0]?.value,
    image: () => store.image(),
    close: () => store.close(),
  }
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

export type Service = Awaited<ReturnType<typeof createService>>
