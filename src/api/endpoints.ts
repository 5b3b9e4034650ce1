/** The service's answer to every request. Pages use `data` only if `code` is 200. */
export interface Answer<D = any> {
  code?: number | string
  msg?: string
  data: D
  /** the number of rows on all pages of a list */
  recordCount?: number
  /** like `recordCount`, in answers of device platforms */
  total?: number
  /** the total amount of all rows, if the list is about money */
  recordAmount?: number
  /** the income in `recordAmount`, if some rows are expenses */
  recordIncome?: number
  /** a warning about a contract that is to be saved, or where to find a code that was not sent */
  notice?: string
}

/**
 * The `code` of a conflict: others have changed the record meanwhile. Nothing was saved, and `data` is the current
 * record.
 */
export const overtakenCode = 409

/** The time limit in milliseconds for sending a file: a minute, and the time that it takes at 50 KB a second. */
export const uploadTime = (size: number) => 60_000 + Math.round(size / 50)
/** The largest file, in bytes, that the local service accepts. */
export const mostUpload = 100 * 1024 * 1024

export interface Call {
  url: string
  method: 'GET' | 'POST' | 'DELETE'
  data: unknown
  responseType?: 'arraybuffer'
}

/** A plain path means POST; a path that ends with "/" gets the argument as its last segment. */
type Route = string | { get: string } | { delete: string } | { bytes: string }
type PathOf<R> = R extends string ? R : R[keyof R]
type Takes<R> = PathOf<R> extends `${string}/` ? string | number : object
type Gives<R, D> = R extends { bytes: string } ? ArrayBuffer : Answer<D>

/** A path with the type of its answer, for the page that reads it and the service that gives it. */
export type TypedPath<D> = string & { readonly gives: D }
export const gives = <D>(path: string) => path as TypedPath<D>

type Ask<R> =
  R extends TypedPath<infer D>
    ? (argument?: object) => Promise<Answer<D>>
    : <D = any>(argument?: Takes<R>) => Promise<Gives<R, D>>
export type Endpoint<R = Route> = Ask<R> & { readonly method: Call['method']; readonly path: string }

let send = (call: Call): Promise<unknown> => Promise.reject(new Error(`no sender for ${call.url}`))

/** Sets the function that sends requests, so that this module needs neither network nor screen. */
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
