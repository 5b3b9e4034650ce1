import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import reader from 'zxing-wasm/reader/zxing_reader.wasm?url'

// The reader is part of the app, since private servers may have no internet access.
prepareZXingModule({ overrides: { locateFile: () => reader } })

const detector = new BarcodeDetector({ formats: ['qr_code'] })

/** The text of the first QR code in the picture; undefined if there is none, or no picture yet. */
export async function readQrCode(picture: HTMLVideoElement | Blob): Promise<string | undefined> {
  const codes = await detector.detect(picture).catch(() => [])
  return codes.find((code) => code.rawValue)?.rawValue
}
