import { PNG } from 'pngjs'
import { create } from 'qrcode'

const dot = 8
const margin = 4

/**
 * The address at which phones reach the app, for links in QR codes. `APP_URL` may have been copied from a browser with
 * the path of a page.
 */
export const appAddress = () => new URL(process.env.APP_URL || `http://localhost:${process.env.PORT || 3110}`).origin

/** A QR code as a PNG file, black on white. */
export function qrPicture(text: string): Buffer {
  const { data, size } = create(text, { errorCorrectionLevel: 'M' }).modules
  const width = (size + 2 * margin) * dot
  const picture = new PNG({ width, height: width })
  picture.data = Buffer.alloc(width * width, 255)
  for (let y = 0; y < size * dot; y++)
    for (let x = 0; x < size; x++) {
      const from = (margin * dot + y) * width + (margin + x) * dot
      if (data[Math.floor(y / dot) * size + x]) picture.data.fill(0, from, from + dot)
    }
  return PNG.sync.write(picture, { colorType: 0, inputColorType: 0 })
}
