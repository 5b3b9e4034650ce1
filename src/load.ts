import type { Component } from 'vue'
import { isOutdated, hasNewerVersion, restartApp } from './platform/worker'
import { ask } from './shell/dialog'
import { PageGone } from './shell/stack'

const files = import.meta.glob<{ default: Component }>('./pages*/**/*.vue')

/** A page's code, fetched when it is first opened; undefined for a page that has none. */
export const pageLoader = (path: string) => files[`./${path}.vue`]

/**
 * Like `pageLoader`, but for a page that the user opens. Offers to change to a new version of the app, since the old one
 * may not find its files any more, on the phone or on the server. The new one opens the same page.
 */
export function shownPageLoader(path: string) {
  const file = pageLoader(path)
  return (
    file &&
    (async () => {
      const view = await file().catch(async (error) => {
        throw (await isGone()) ? new PageGone(path) : error
      })
      if (hasNewerVersion && !wasAsked && (await askToRenew())) return restartApp()
      return view
    })
  )
}

let versionCheck: Promise<boolean> | undefined
/** Whether a file is missing because of a newer version, to which the user was offered to change. */
function isGone() {
  versionCheck ??= (async () => {
    const gone = await isOutdated()
    if (gone && (await askToRenew())) await restartApp()
    return gone
  })().finally(() => (versionCheck = undefined))
  return versionCheck
}
// also for files that an open page loads later, such as its scanner
addEventListener('vite:preloadError', isGone)

let wasAsked = false
function askToRenew() {
  wasAsked = true
  return ask('系统已更新，是否重新加载?')
}
