import type { Component } from 'vue'
import { isOutdated, renewed, startAnew } from './platform/worker'
import { ask } from './shell/dialog'
import { top } from './shell/stack'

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
      await Promise.resolve() // the page is on top then: a question on one that closes would end with it
      if (renewed && !asked && (await askToRenew())) return startAnew()
      return file().catch(async (error) => {
        const waits = top.value?.info.path === path
        if (waits && (await isOutdated()) && (await askToRenew())) return startAnew()
        throw error
      })
    })
  )
}

let asked = false
function askToRenew() {
  asked = true
  return ask('系统已更新，是否重新加载?')
}
