import type { Component } from 'vue'
import { isOutdated, renewed, startAnew } from './platform/worker'
import { ask } from './shell/dialog'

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
      if (renewed && (await askOnce())) return startAnew()
      return file().catch(async (error) => {
        if ((await isOutdated()) && (await askOnce())) return startAnew()
        throw error
      })
    })
  )
}

let asked = false
async function askOnce() {
  if (asked) return false
  asked = true
  return ask('系统已更新，是否重新加载?')
}
