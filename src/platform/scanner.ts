import { createApp } from 'vue'
import type { Layer } from './layer'

/** Reads a QR code with the camera, from a picture or typed by hand; undefined when the user closes the scanner. */
export async function scan(layer: Layer): Promise<string | undefined> {
  const { default: ScannerView } = await import('./ScannerView.vue')
  return new Promise((resolve) => {
    const place = document.body.appendChild(document.createElement('div'))
    const end = (text?: string) => {
      leave()
      view.unmount()
      place.remove()
      resolve(text)
    }
    const leave = layer(end)
    const view = createApp(ScannerView, { onEnd: end })
    view.mount(place)
  })
}
