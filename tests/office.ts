import { inflateRawSync } from 'node:zlib'

/** Reads one of the files in an office document, which is a zip archive. */
export function unpacked(document: Uint8Array, path: string): string {
  const file = Buffer.from(document)
  const at = file.indexOf(path)
  const size = file.readUInt32LE(at - 12)
  return inflateRawSync(file.subarray(at + path.length).subarray(0, size)).toString()
}
