import type { Answer, Endpoint } from '../../src/api/endpoints'
import { refuse, type Records, type World } from './world'

/** An answer with more than `data`. */
export class Reply<D = any> {
  declare readonly data?: D
  constructor(
    readonly body: unknown,
    /** true: repeating the request repeats the action, even if only the answer was lost */
    readonly everyTime = false,
  ) {}
}
/** An answer for people without the app, who open its address in a browser: a web page. */
export class Page {
  constructor(readonly html: string) {}
}
export const reply = <D>(data: D, more: object = {}) => new Reply<D>({ code: 200, msg: '操作成功', data, ...more })

/**
 * The answer to a request that failed or was refused, with the reason. Its HTTP status is 200: the app takes any other
 * for a lost answer, and when the form is sent again or comes back, warns the user that it may have been stored.
 */
export const failedAnswer = (msg: string) => ({ code: 500, msg })

type Body = Record<string, any>
interface Handler<W, D = unknown> {
  /** `from`: the sender's IP address */
  (body: Body, w: W, from?: string): D | Reply<D>
  /** fields that the body must have for this handler, if several share an endpoint */
  codes?: Record<string, unknown>
}
/** whether a user may call it; may refuse with a message of its own */
type Allowed = (w: World) => unknown
/** the type of an endpoint's answer, if its path declares one */
type Given<E> = E extends (argument?: object) => Promise<Answer<infer D>> ? D : unknown
type Handlers<M, W> = { [K in keyof M]?: Handler<W, Given<M[K]>> }
interface Answering {
  handler: Handler<any>
  open: boolean
  parts: { handler: Handler<any>; allowed: Allowed }[]
}

export const servedEndpoints = new Map<string, Answering>()
export const endpointAddress = ({ method, path }: Pick<Endpoint, 'method' | 'path'>) => `${method} ${path}`

/**
 * Limits a handler to requests with certain codes, for endpoints that several areas answer:
 * `saveBatchSubmit: when({ operaType: 1 }, …)`. A code may be one of several; '' means none. A handler without codes
 * gets all other requests.
 */
export const when = (codes: Record<string, unknown>, handler: Handler<World>): Handler<World> =>
  Object.assign((body: Body, w: World) => handler(body, w), { codes })

const fitsCodes = ({ codes = {} }: Handler<any>, body: Body) =>
  Object.entries(codes).every(([key, code]) =>
    [code]
      .flat()
      .map(String)
      .includes(String(body[key] ?? '')),
  )

function serveHandlers(module: object, handlers: object, open: boolean, allowed: Allowed = () => true) {
  for (const [name, handler] of Object.entries(handlers) as [string, Handler<any>][]) {
    const key = endpointAddress((module as Record<string, Endpoint>)[name]!)
    const parts = servedEndpoints.get(key)?.parts ?? []
    if (parts.some((part) => JSON.stringify(part.handler.codes) === JSON.stringify(handler.codes)))
      throw new Error(`${key} is answered twice`)
    parts[handler.codes ? 'unshift' : 'push']({ handler, allowed })
    const answer = (body: Body, w: unknown, from?: string) => {
      const part = parts.find((one) => fitsCodes(one.handler, body))
      if (!part) return refuse('暂不支持该操作')
      if (part.allowed(w as World)) return part.handler(body, w, from)
      return refuse((w as World).member ? '您没有操作权限' : '请先加入团队')
    }
    servedEndpoints.set(key, { handler: answer, open, parts })
  }
}

/**
 * Serves endpoints by name to everybody who is signed in. The handler's result becomes `data` of the answer; `refuse`
 * undoes all changes.
 */
export const serve = <M extends object>(module: M, handlers: Handlers<M, World>) =>
  serveHandlers(module, handlers, false)

/** Like `serve`, but only for members who are allowed. */
export const serveTo = <M extends object>(allowed: Allowed, module: M, handlers: Handlers<M, World>) =>
  serveHandlers(module, handlers, false, allowed)

/** Like `serve`, but for everybody, without a login. */
export const serveOpen = <M extends object>(module: M, handlers: Handlers<M, Records>) =>
  serveHandlers(module, handlers, true)
