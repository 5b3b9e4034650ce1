import type { Component } from 'vue'
import { isOutdated, renewed, startAnew } from './platform/worker'
import { ask } from './shell/dialog'
import { Gone } from './shell/stack'

const files = import.meta.glob<{ default: Component }>('./pages*/**/*.vue')

/** A page's code, fetched when it is first opened; undefined for a page that has none. */
export const load = (path: string) => files[`./${path}.vue`]

/**
 * Like `load`, but for a page that the user opens. Offers to change to a new version of the app, since the old one may
 * not find its files any more, on the phone or on the server. The new one opens the same page.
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
/** Whether a file is missing because of a newer version, to which the user was offered to change. */
function isGone() {
  looking ??= (async () => {
    const gone = await isOutdated()
    if (gone && (await askToRenew())) await startAnew()
    return gone
  })().finally(() => (looking = undefined))
  return looking
}
// also for files that an open page loads later, such as its scanner
addEventListener('vite:preloadError', isGone)

let asked = false
function askToRenew() {
  asked = true
  return ask('系统已更新，是否重新加载?')
}
