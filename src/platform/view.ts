import { createApp, nextTick, type Component } from 'vue'
import type { Layer } from './layer'

/** Covers the whole screen until the view emits `end`, with what it was opened for, or the back key ends it. */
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
    // whoever hears the app, or has only keys, is where the focus is
    const dialog = place.querySelector<HTMLElement>('[role=dialog]')
    dialog?.setAttribute('tabindex', '-1')
    void nextTick(() => dialog?.focus())
  })
}
