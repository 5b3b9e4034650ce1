import type { Component } from 'vue'
import { pages } from './pages'

const files = import.meta.glob<{ default: Component }>('./pages*/**/*.vue')

/** A page's code, fetched when it is first opened; undefined where the page is not written yet. */
export const load = (path: string) => files[`./${path}.vue`]

/** Fetches the code of a whole package while the user looks at something else, one page after another. */
export async function loadAhead(folder: string) {
  for (const path of pages.keys()) {
    if (path.startsWith(folder)) await load(path)?.().catch(() => undefined)
  }
}
