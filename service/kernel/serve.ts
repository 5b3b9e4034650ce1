import type { Endpoint } from '../../src/api/endpoints'
import type { Records, World } from './world'

/** An answer that is more than `data`. */
export class Reply {
  constructor(readonly body: unknown) {}
}
export const reply = (data: unknown, more: object = {}) => new Reply({ code: 200, msg: '操作成功', data, ...more })

type Body = Record<string, any>
type Handler<W> = (body: Body, w: W) => unknown
type Handlers<M, W> = { [K in keyof M]?: Handler<W> }
interface Answering {
  handler: Handler<any>
  open: boolean
  file: string
}

export const answers = new Map<string, Answering>()
export const address = ({ method, path }: Pick<Endpoint, 'method' | 'path'>) => `${method} ${path}`

function register(module: object, handlers: object, open: boolean) {
  const file = new Error().stack?.split('\n')[3]?.match(/service\/[\w/.-]+/)?.[0] ?? 'service'
  for (const [name, handler] of Object.entries(handlers)) {
    const key = address((module as Record<string, Endpoint>)[name]!)
    const other = answers.get(key)
    if (other) throw new Error(`${key} is answered twice: in ${other.file} and in ${file}`)
    answers.set(key, { handler, open, file })
  }
}

/** Answers endpoints by name. What a handler gives is the answer's `data`; `refuse` keeps everything as it was. */
export const serve = <M extends object>(module: M, handlers: Handlers<M, World>) => register(module, handlers, false)

/** The same for those who have not signed in. */
export const serveOpen = <M extends object>(module: M, handlers: Handlers<M, Records>) =>
  register(module, handlers, true)
