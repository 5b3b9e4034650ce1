import type { Context, MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { mostUpload, uploadTime } from '../../src/api/endpoints'
import { requestSender } from './sender'
import { failedAnswer } from './serve'
import { askerOf, expiredAnswer, worldOf } from './session'
import type { Records } from './world'

const KiB = 1024
/** The largest text of a request or answer. */
export const mostText = 20 * KiB * KiB
export const tooLarge = '内容过大，请减少图片后重试'
const sizeLimit = (maxSize: number, answer: object = failedAnswer(tooLarge)) =>
  bodyLimit({ maxSize, onError: (c) => c.json(answer) })

/**
 * The time limit for receiving a request, in place of Node's five minutes. Idle connections stay open for longer than one
 * request can block the service, since Node would close them before it reads what has arrived meanwhile.
 */
export const serverTimeouts = { requestTimeout: uploadTime(mostUpload), keepAliveTimeout: 60_000 }

/** enough for a login and for most forms */
const smallSize = 16 * KiB
const sizes = { file: mostUpload, picture: mostText, record: 4 * KiB * KiB }
const sizeLimits = {
  picture: sizeLimit(sizes.picture),
  record: sizeLimit(sizes.record),
  stranger: sizeLimit(smallSize, expiredAnswer),
}
/**
 * The most bytes that may arrive at the same time: from one user, in all requests larger than a small picture, and in
 * all but the smallest. This way videos leave room for photos of vouchers, and nothing blocks short forms.
 */
const mostAtOnce = { person: 3 * mostUpload, large: 400 * KiB * KiB, all: 500 * KiB * KiB }
/** a signature, sent as text */
const isPicture = /\/uploadPicByBase$/
/** the handlers of these check the size while receiving */
const isUpload = /^POST \/testapi\/api\/(upload\/upload(Pic|File)|newfunction\/uploadTemplate)$/

/** Limits the size of requests, according to their sender, before reading them. */
export function limitRequests(root: Records): MiddlewareHandler {
  /** bytes that are arriving, which stay in memory until complete: of each user, of large requests, and of all */
  const coming = new Map<string, number>()
  return async (c, next) => {
    const w = worldOf(root, c.req.header('token'))
    if (!w) return sizeLimits.stranger(c, next)
    const { method, path } = c.req
    const kind = isUpload.test(`${method} ${path}`) ? 'file' : isPicture.test(path) ? 'picture' : 'record'
    const size = Math.min(sizeOf(c), sizes[kind])

    const counts = [{ name: askerOf(w, requestSender(c)), most: mostAtOnce.person }]
    if (size > smallSize) counts.push({ name: 'all', most: mostAtOnce.all })
    if (size > 5 * KiB * KiB) counts.push({ name: 'large', most: mostAtOnce.large })
    const count = (name: string) => coming.get(name) ?? 0
    if (counts.some(({ name, most }) => count(name) + size > most))
      return c.json(failedAnswer('正在上传的内容过多，请稍后再试'))
    for (const { name } of counts) coming.set(name, count(name) + size)
    try {
      return await (kind === 'file' ? next() : sizeLimits[kind](c, next))
    } finally {
      for (const { name } of counts) {
        if (count(name) > size) coming.set(name, count(name) - size)
        else coming.delete(name)
      }
    }
  }
}

/** The announced size of a request. */
const sizeOf = ({ req }: Context) =>
  req.header('transfer-encoding') ? Infinity : Number(req.header('content-length') ?? 0)

/** limits of JSON: its depth, its number of values, and the fields of one object */
const jsonLimits = { depth: 30, parts: 200_000, fields: 1000 }
/** Whether JSON is far larger than any form, since parsing it would delay all other requests. */
export function isUnwieldy(json: string): boolean {
  /** the number of fields of each open object; arrays have no limit */
  const open: number[] = []
  let [parts, quoted] = [0, false]
  for (let at = 0; at < json.length; at++) {
    const mark = json[at]!
    if (mark === '\\') at++
    else if (mark === '"') quoted = !quoted
    else if (quoted) continue
    else if (mark === '{' || mark === '[') open.push(mark === '{' ? 1 : -Infinity)
    else if (mark === '}' || mark === ']') open.pop()
    else if (mark === ',') {
      parts++
      open[open.length - 1]!++
    } else continue
    if (open.length > jsonLimits.depth || parts > jsonLimits.parts || open.at(-1)! > jsonLimits.fields) return true
  }
  return false
}
