import { createApp, nextTick, type Component } from 'vue'
import type { Layer } from './layer'

/** Opens a full-screen view. Returns the result with which it emits `end`, or undefined if the back key closes it. */
export function openView<T>(view: Component, layer: Layer, props: object = {}): Promise<T | undefined> {
  return new Promise((resolve) => {
    const place = document.body.appendChild(document.createElement('div'))
    const end = (result?: T) => {
      leave()
      app.unmount()
      place.remove()
      resolve(result)
    }
    const leave = layer(end)
    const app = createApp(view, { ...props, onEnd: end })
    app.mount(place)
    // users of screen readers and keyboards need the focus in the dialog
    const dialog = place.querySelector<HTMLElement>('[role=dialog]')
    dialog?.setAttribute('tabindex', '-1')
    void nextTick(() => dialog?.focus())
  })
}
