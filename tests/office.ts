import { inflateRawSync } from 'node:zlib'

/** One of the files that an office document is packed of. */
export function unpacked(document: Uint8Array, path: string): string {
  const file = Buffer.from(document)
  const at = file.indexOf(path)
  const size = file.readUInt32LE(at - 12)
  return inflateRawSync(file.subarray(at + path.length).subarray(0, size)).toString()
}
