import type { Context } from 'hono'
import { mostUpload } from '../../src/api/endpoints'
import { tooLarge } from './limits'
import { refuse } from './world'

/** Reads an upload into a single buffer, since copying a video would delay all other requests. */
export async function receiveUpload({ req }: Context): Promise<Buffer> {
  const announced = Number(req.header('content-length') ?? mostUpload)
  if (announced > mostUpload) refuse(tooLarge)
  const sent = Buffer.allocUnsafe(announced)
  let size = 0
  for await (const piece of req.raw.body ?? []) {
    if (size + piece.length > announced) refuse(tooLarge)
    sent.set(piece, size)
    size += piece.length
  }
  return sent.subarray(0, size)
}

/** The most fields of an upload. Parsing millions would delay all other requests. */
const mostParts = 50
/** the largest header of a field, in bytes */
const mostHead = 16 * 1024

/**
 * Returns the fields of a form, and its file as a part of the same buffer. Undefined if the form is invalid or
 * incomplete.
 */
export function readForm(type = '', sent: Buffer) {
  const [, name] = /^multipart\/form-data\b.*?;\s*boundary="?([^";\s]+)/i.exec(type) ?? []
  if (!name || name.length > 70) return // valid boundaries are not longer, and searching for a long one takes minutes
  const border = `\r\n--${name}`
  const form: { file?: { name: string; bytes: Buffer }; fields: Record<string, string> } = { fields: {} }
  let begin = border.length - 2 // the first boundary has no line break before it
  for (let parts = 0; parts <= mostParts; parts++) {
    if (sent.toString('latin1', begin, begin + 2) === '--') return form
    const end = sent.indexOf(border, begin)
    if (end < 0) return
    add(sent.subarray(begin, end))
    begin = end + border.length
  }

  /** Parses one field. All browsers write the same header, with `%22` for quotes in names. */
  function add(part: Buffer) {
    const head = part.subarray(0, mostHead).indexOf('\r\n\r\n')
    const says = /^content-disposition: form-data; name="(.*?)"(?:; filename="(.*)")?/im
    const [, name, fileName] = says.exec(part.toString('utf8', 0, head)) ?? []
    const bytes = part.subarray(head + 4)
    if (name && fileName === undefined) form.fields[name] = bytes.toString()
    else if (name === 'file') form.file = { name: fileName!, bytes }
  }
}
