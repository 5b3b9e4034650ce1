/*
 * Builds a ZIP archive in memory from texts keyed by their paths. One pass writes a header and the
 * deflated data of each file and collects its directory entry; the directory and the end record
 * follow. `offset` ties them together: it counts the bytes before each file and finally gives the
 * start of the directory.
 */
import { crc32, deflateRawSync } from 'node:zlib'

/** Packs files into a ZIP archive, the format of office documents. */
export function zip(files: Record<string, string>): Buffer {
  const packed: Buffer[] = []
  const directory: Buffer[] = []
  let offset = 0
  for (const [path, content] of Object.entries(files)) {
    const [name, data] = [Buffer.from(path), Buffer.from(content)]
    const small = deflateRawSync(data)
    // version, flags (names in UTF-8), deflated, 1 January 1980, checksum, sizes, length of the name
    const entry = Buffer.alloc(26)
    for (const [at, value] of [20, 0x800, 8, 0, 0x21].entries()) entry.writeUInt16LE(value, 2 * at)
    for (const [at, value] of [crc32(data), small.length, data.length].entries())
      entry.writeUInt32LE(value, 10 + 4 * at)
    entry.writeUInt16LE(name.length, 22)
    const place = Buffer.alloc(14)
    place.writeUInt32LE(offset, 10)
    packed.push(Buffer.from('PK\x03\x04'), entry, name, small)
    // Both headers share the 26 bytes of `entry`; only the directory also says where the file
    // starts.
    directory.push(Buffer.from('PK\x01\x02\x14\x00', 'latin1'), entry, place, name)
    offset += 4 + entry.length + name.length + small.length
  }
  const index = Buffer.concat(directory)
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06', 'latin1')
  for (const at of [8, 10]) end.writeUInt16LE(Object.keys(files).length, at)
  end.writeUInt32LE(index.length, 12)
  end.writeUInt32LE(offset, 16)
  return Buffer.concat([...packed, index, end])
}
