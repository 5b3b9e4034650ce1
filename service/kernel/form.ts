import type { Context } from 'hono'
import { most } from './files'
import { tooLarge } from './limits'
import { refuse } from './world'

/** What is uploaded, in one piece. Each copy of a film keeps everybody waiting, so there is one. */
export async function receive({ req }: Context): Promise<Buffer> {
  const announced = Number(req.header('content-length') ?? most)
  if (announced > most) refuse(tooLarge)
  const sent = Buffer.allocUnsafe(announced)
  let size = 0
  for await (const piece of req.raw.body ?? []) {
    if (size + piece.length > announced) refuse(tooLarge)
    sent.set(piece, size)
    size += piece.length
  }
  return sent.subarray(0, size)
}

/** A file and what a form says of it. Taking apart millions of fields would keep everybody waiting. */
const mostParts = 50
/** what may stand before each of them */
const mostHead = 16 * 1024

/** What a form says, and its file as it lies in what was sent; nothing where that is no form, or not all of it. */
export function readForm(type = '', sent: Buffer) {
  const [, name] = /^multipart\/form-data\b.*?;\s*boundary="?([^";\s]+)/i.exec(type) ?? []
  if (!name || name.length > 70) return // no border is longer, and looking for one that is takes minutes
  const border = `\r\n--${name}`
  const form: { file?: { name: string; bytes: Buffer }; fields: Record<string, string> } = { fields: {} }
  let begin = border.length - 2 // nothing stands before the first
  for (let parts = 0; parts <= mostParts; parts++) {
    if (sent.toString('latin1', begin, begin + 2) === '--') return form
    const end = sent.indexOf(border, begin)
    if (end < 0) return
    add(sent.subarray(begin, end))
    begin = end + border.length
  }

  /** Browsers write all heads alike. A quote in a name is no quote there, but `%22`. */
  function add(part: Buffer) {
    const head = part.subarray(0, mostHead).indexOf('\r\n\r\n')
    const says = /^content-disposition: form-data; name="(.*?)"(?:; filename="(.*)")?/im
    const [, name, fileName] = says.exec(part.toString('utf8', 0, head)) ?? []
    const bytes = part.subarray(head + 4)
    if (name && fileName === undefined) form.fields[name] = bytes.toString()
    else if (name === 'file') form.file = { name: fileName!, bytes }
  }
}
