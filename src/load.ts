import type { Component } from 'vue'
import { pages } from './pages'
import { ask } from './shell/dialog'
import { top } from './shell/stack'

const files = import.meta.glob<{ default: Component }>('./pages*/**/*.vue')

/** A page's code, fetched when it is first opened; undefined for a page that has none. */
export const load = (path: string) => files[`./${path}.vue`]

/**
 * The same for a page that the user opens. An app that was updated on its server meanwhile finds its own code there no
 * more; the new one goes on where the user is, but what was typed would be lost.
 */
export function loadToShow(path: string) {
  const file = load(path)
  return (
    file &&
    (() =>
      file().catch(async (error) => {
        if (!(await isOutdated()) || !(await askOnce())) throw error
        location.reload()
        return new Promise<never>(() => {})
      }))
  )
}

/** The page that the server gives now starts another script than this one did. */
async function isOutdated() {
  const own = document.querySelector<HTMLScriptElement>('script[type=module][src]')
  if (!own) return false
  try {
    const page = await fetch(location.pathname, { cache: 'no-store' })
    return page.ok && !(await page.text()).includes(new URL(own.src).pathname)
  } catch {
    return false
  }
}

let asked = false
async function askOnce() {
  if (asked) return false
  asked = true
  return ask('系统已更新，是否重新加载?')
}

/** Fetches the code of a whole package while the user looks at something else, page after page until the app closes. */
export async function loadAhead(folder: string, closed: AbortSignal) {
  for (const path of pages.keys()) {
    const file = path.startsWith(folder) && load(path)
    if (!file) continue
    await spareTime(closed)
    if (closed.aborted) return
    await file().catch(() => undefined)
  }
}

/** What the user has just opened comes first, and so does whatever the phone is busy with. */
async function spareTime(closed: AbortSignal) {
  do await new Promise((resolve) => setTimeout(resolve, 100))
  while (!closed.aborted && (document.hidden || !top.value?.view))
  if (!closed.aborted && 'requestIdleCallback' in window)
    await new Promise((idle) => requestIdleCallback(idle, { timeout: 5000 }))
}
