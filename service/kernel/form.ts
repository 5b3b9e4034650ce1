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
  const [, name] = /^multipart\/form-data\b.*?;\s*boundary="?([^";]+)/i.exec(type) ?? []
  if (!name || name.length > 70) return // no border is longer, and looking for one that is takes minutes
  const border = `--${name.trim()}`
  const form: { file?: { name: string; bytes: Buffer }; fields: Record<string, string> } = { fields: {} }
  const textAt = (from: number, to: number) => sent.toString('latin1', Math.max(0, from), to)
  let begin = 0
  for (let at = sent.indexOf(border), seen = 0; at >= 0 && seen <= mostParts; seen++) {
    const end = at + border.length
    const next = textAt(end, end + 2)
    // else it is part of a file
    if ((!at || textAt(at - 2, at) === '\r\n') && ['\r\n', '--'].includes(next)) {
      if (begin) add(sent.subarray(begin, at - 2))
      if (next === '--') return form
      begin = end + 2
    }
    at = sent.indexOf(border, end)
  }

  function add(part: Buffer) {
    const head = Math.max(0, part.subarray(0, mostHead).indexOf('\r\n\r\n'))
    const [says = ''] = /^content-disposition:.*/im.exec(part.toString('utf8', 0, head)) ?? []
    const said = Object.fromEntries(
      [...says.matchAll(/;\s*([\w*]+)=(?:"((?:\\.|[^"\\])*)"|([^;]*))/g)].map(([, key, quoted, bare]) => [
        key,
        quoted ?? bare!.trim(),
      ]),
    )
    const bytes = part.subarray(head + 4)
    const name = said['filename*'] ?? said.filename
    if (name === undefined && said.name) form.fields[said.name] = bytes.toString()
    else if (said.name === 'file') form.file = { name: name!, bytes }
  }
}
