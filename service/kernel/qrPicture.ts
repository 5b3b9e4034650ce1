import { crc32, deflateSync } from 'node:zlib'
import { create } from 'qrcode'

const dot = 8
const margin = 4

/** Where phones reach the app: links in codes begin with it. */
export const appAddress = () => process.env.APP_URL || `http://localhost:${process.env.PORT || 3110}`

/** A QR code as a PNG file, black on white. */
export function qrPicture(text: string): Buffer {
  const { data, size } = create(text, { errorCorrectionLevel: 'M' }).modules
  const width = (size + 2 * margin) * dot
  const lines = Array.from({ length: width }, (_, y) => {
    const line = Buffer.alloc(1 + width, 255)
    line[0] = 0 // no filter
    const row = Math.floor(y / dot) - margin
    for (let at = 0; at < size; at++) {
      if (row >= 0 && row < size && data[row * size + at])
        line.fill(0, 1 + (at + margin) * dot, 1 + (at + margin + 1) * dot)
    }
    return line
  })
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(width, 4)
  head[8] = 8 // bits a dot, in grey
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(Buffer.concat(lines))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

function chunk(type: string, data: Buffer) {
  const body = Buffer.concat([Buffer.from(type), data])
  const [size, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
  size.writeUInt32BE(data.length)
  sum.writeUInt32BE(crc32(body))
  return Buffer.concat([size, body, sum])
}
