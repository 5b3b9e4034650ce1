import type { Component } from 'vue'
import { isOutdated, renewed, startAnew } from './platform/worker'
import { ask } from './shell/dialog'
import { Gone } from './shell/stack'

const files = import.meta.glob<{ default: Component }>('./pages*/**/*.vue')

/** A page's code, fetched when it is first opened; undefined for a page that has none. */
export const load = (path: string) => files[`./${path}.vue`]

/**
 * The same for a page that the user opens, who is asked there to change to a new version of the app. It goes on where the
 * user is. The old one may find its own code no more, neither on the phone nor on the server.
 */
export function loadToShow(path: string) {
  const file = load(path)
  return (
    file &&
    (async () => {
      const view = await file().catch(async (error) => {
        throw (await isGone()) ? new Gone(path) : error
      })
      if (renewed && !asked && (await askToRenew())) return startAnew()
      return view
    })
  )
}

let looking: Promise<boolean> | undefined
/** Whether a newer version has taken the place of what could not be fetched; the user has been asked to change to it. */
function isGone() {
  looking ??= (async () => {
    const gone = await isOutdated()
    if (gone && (await askToRenew())) await startAnew()
    return gone
  })().finally(() => (looking = undefined))
  return looking
}
// also what an open page fetches only when it is used, such as its scanner
addEventListener('vite:preloadError', isGone)

let asked = false
function askToRenew() {
  asked = true
  return ask('系统已更新，是否重新加载?')
}
