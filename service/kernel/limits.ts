import type { Context, MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { uploadTime } from '../../src/api/endpoints'
import { most } from './files'
import { sender } from './sender'
import { failed } from './serve'
import { askerOf, expired, worldOf } from './session'
import type { Records } from './world'

const kB = 1024
/** No list has to be longer. */
export const mostText = 20 * kB * kB
const tooLarge = failed('内容过大，请减少图片后重试')
const atMost = (maxSize: number, answer: object = tooLarge) => bodyLimit({ maxSize, onError: (c) => c.json(answer) })

/** How long requests may take to arrive. Left to itself, Node ends them after five minutes. */
export const patience = { requestTimeout: uploadTime(most) }

/** what a login needs, and most forms */
const little = 16 * kB
const limits = {
  file: atMost(most),
  picture: atMost(mostText),
  record: atMost(4 * kB * kB),
  stranger: atMost(little, expired),
}
/** a signature, which comes as text */
const isPicture = /\/uploadPicByBase$/
const isUpload = /\/upload(Pic|File|Template)$/

/** Looks at who asks before it reads what they send. */
export function limit(root: Records): MiddlewareHandler {
  /** of each, how much is being sent: all of it lies in the memory until it has come whole */
  const coming = new Map<string, number>()
  return async (c, next) => {
    const w = worldOf(root, c.req.header('token'))
    if (!w) return limits.stranger(c, next)
    const size = sizeOf(c)
    const uploads = isUpload.test(c.req.path)

    const id = askerOf(w, sender(c))
    const others = coming.get(id) ?? 0
    const all = others + Math.min(size, most)
    if (others && all > 3 * most) return c.json(failed('正在上传的内容过多，请稍后再试'))
    coming.set(id, all)
    try {
      return await limits[uploads ? 'file' : isPicture.test(c.req.path) ? 'picture' : 'record'](c, next)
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

/** A file and what a form says of it. Taking apart millions of fields would keep everybody waiting. */
export function isForm(type = '', sent: ArrayBuffer) {
  const [, border] = /^multipart\/form-data\b.*?;\s*boundary="?([^";]+)/i.exec(type) ?? []
  if (!border) return false
  const body = Buffer.from(sent)
  let parts = 0
  for (let at = body.indexOf(border); at >= 0 && parts <= 50; at = body.indexOf(border, at + border.length)) parts++
  return parts <= 50
}

/** how deep a request lies, how much stands in it, and how much of that in one record */
const wieldy = { depth: 30, parts: 200_000, fields: 1000 }
/** Far beyond any form: reading it would keep everybody waiting. */
export function unwieldy(json: string): boolean {
  /** of each record that is not over yet, how many fields it has; lists may have as many rows as they like */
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
    if (open.length > wieldy.depth || parts > wieldy.parts || open.at(-1)! > wieldy.fields) return true
  }
  return false
}
