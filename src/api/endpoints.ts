/** What the service answers to every request. Pages use `data` only when `code` is 200. */
export interface Answer<D = any> {
  code?: number | string
  msg?: string
  data: D
  /** rows of a list over all its pages */
  recordCount?: number
  /** what the platforms of the devices call the same */
  total?: number
  /** what all of them come to, where the list is about money */
  recordAmount?: number
  /** what of that comes in, where some of it goes out */
  recordIncome?: number
  /** what speaks against a contract that is about to be saved, or where a code lies that was not sent */
  notice?: string
}

/** The answer to a form whose record others have changed meanwhile: nothing was saved, and `data` is what they made of it. */
export const overtakenCode = 409

/** How long a file of so many bytes may take: a minute, and for a film the time that it takes at 50 KB a second. */
export const uploadTime = (size: number) => 60_000 + Math.round(size / 50)

export interface Call {
  url: string
  method: 'GET' | 'POST' | 'DELETE'
  data: unknown
  responseType?: 'arraybuffer'
}

/** A path is posted to unless it says otherwise; one that ends with "/" takes the argument as its last segment. */
type Route = string | { get: string } | { delete: string } | { bytes: string }
type PathOf<R> = R extends string ? R : R[keyof R]
type Takes<R> = PathOf<R> extends `${string}/` ? string | number : object
type Gives<R, D> = R extends { bytes: string } ? ArrayBuffer : Answer<D>

/** A path with the type of its answer. It holds for the page that reads the answer, and for the service that gives it. */
export type Typed<D> = string & { readonly gives: D }
export const gives = <D>(path: string) => path as Typed<D>

type Ask<R> =
  R extends Typed<infer D>
    ? (argument?: object) => Promise<Answer<D>>
    : <D = any>(argument?: Takes<R>) => Promise<Gives<R, D>>
export type Endpoint<R = Route> = Ask<R> & { readonly method: Call['method']; readonly path: string }

let send = (call: Call): Promise<unknown> => Promise.reject(new Error(`no sender for ${call.url}`))

/** The catalogue knows nothing of screens or networks: whoever starts it says how a call travels. */
export function sendWith(sender: typeof send) {
  send = sender
}

export function endpoints<const T extends Record<string, Route>>(routes: T) {
  return Object.fromEntries(Object.entries(routes).map(([name, route]) => [name, endpoint(route)])) as {
    readonly [K in keyof T]: Endpoint<T[K]>
  }
}

function endpoint(route: Route) {
  const [kind, path] = typeof route === 'string' ? ['post', route] : Object.entries(route)[0]!
  const method = (kind === 'bytes' ? 'POST' : kind.toUpperCase()) as Call['method']
  const call = (argument: unknown = {}) =>
    send({
      url: path.endsWith('/') ? path + encodeURIComponent(String(argument)) : path,
      method,
      data: path.endsWith('/') ? {} : argument,
      ...(kind === 'bytes' && { responseType: 'arraybuffer' as const }),
    })
  return Object.assign(call, { method, path })
}
