import type { Layer } from './layer'
import { openView } from './view'

/** Reads a QR code from the camera, from a picture or from typed text; undefined if the user closes the scanner. */
export async function scan(layer: Layer): Promise<string | undefined> {
  const { default: ScannerView } = await import('./ScannerView.vue')
  return openView(ScannerView, layer)
}
