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
export const tooLarge = '内容过大，请减少图片后重试'
const atMost = (maxSize: number, answer: object = failed(tooLarge)) =>
  bodyLimit({ maxSize, onError: (c) => c.json(answer) })

/** How long requests may take to arrive. Left to itself, Node ends them after five minutes. */
export const patience = { requestTimeout: uploadTime(most) }

/** what a login needs, and most forms */
const little = 16 * kB
const sizes = { file: most, picture: mostText, record: 4 * kB * kB }
const limits = {
  picture: atMost(sizes.picture),
  record: atMost(sizes.record),
  stranger: atMost(little, expired),
}
/**
 * How much may be on its way at the same time: what each person sends, what is larger than a small picture, and all but
 * the shortest forms. So films leave room for vouchers, and nothing keeps people from their work.
 */
const together = { person: 3 * most, large: 400 * kB * kB, all: 500 * kB * kB }
/** a signature, which comes as text */
const isPicture = /\/uploadPicByBase$/
/** Whoever answers these looks at the size while it comes. */
const isUpload = /^POST \/testapi\/api\/(upload\/upload(Pic|File)|newfunction\/uploadTemplate)$/

/** Looks at who asks before it reads what they send. */
export function limit(root: Records): MiddlewareHandler {
  /** how much is being sent, of each person, of what is large and of all: it lies in the memory until it has come whole */
  const coming = new Map<string, number>()
  return async (c, next) => {
    const w = worldOf(root, c.req.header('token'))
    if (!w) return limits.stranger(c, next)
    const { method, path } = c.req
    const kind = isUpload.test(`${method} ${path}`) ? 'file' : isPicture.test(path) ? 'picture' : 'record'
    const size = Math.min(sizeOf(c), sizes[kind])

    const counts = [{ name: askerOf(w, sender(c)), most: together.person }]
    if (size > little) counts.push({ name: 'all', most: together.all })
    if (size > 5 * kB * kB) counts.push({ name: 'large', most: together.large })
    const count = (name: string) => coming.get(name) ?? 0
    if (counts.some(({ name, most }) => count(name) + size > most))
      return c.json(failed('正在上传的内容过多，请稍后再试'))
    for (const { name } of counts) coming.set(name, count(name) + size)
    try {
      return await (kind === 'file' ? next() : limits[kind](c, next))
    } finally {
      for (const { name } of counts) {
        if (count(name) > size) coming.set(name, count(name) - size)
        else coming.delete(name)
      }
    }
  }
}

/** What a request sends, as far as that is told before. */
const sizeOf = ({ req }: Context) =>
  req.header('transfer-encoding') ? Infinity : Number(req.header('content-length') ?? 0)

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
