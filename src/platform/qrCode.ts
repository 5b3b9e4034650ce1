import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import reader from 'zxing-wasm/reader/zxing_reader.wasm?url'

// The reader comes with the app: teams with a server of their own may have no way to the internet.
prepareZXingModule({ overrides: { locateFile: () => reader } })

const detector = new BarcodeDetector({ formats: ['qr_code'] })

/** The text of the first QR code in the picture; undefined where there is none, or no picture yet. */
export async function readQrCode(picture: HTMLVideoElement | Blob): Promise<string | undefined> {
  const codes = await detector.detect(picture).catch(() => [])
  return codes.find((code) => code.rawValue)?.rawValue
}
