import type { Layer } from './layer'
import { openView } from './view'

/** Reads a QR code with the camera, from a picture or typed by hand; undefined when the user closes the scanner. */
export async function scan(layer: Layer): Promise<string | undefined> {
  const { default: ScannerView } = await import('./ScannerView.vue')
  return openView(ScannerView, layer)
}
