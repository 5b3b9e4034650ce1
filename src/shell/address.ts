import { watch } from 'vue'
import { readLink, writeLink } from './links'
import { closeTopmost, openPage, relaunch, restorePages, stack, topPage, type OpenPage } from './stack'

/**
 * The stack changes at once; the browser's history follows. It holds one entry for each page and each open popup,
 * and every entry knows the pages below it, so that a reload finds them again.
 */
interface Entry {
  depth: number
  pages: { path: string; query: Record<string, string> }[]
}

let currentDepth = 0
let travelling: ReturnType<typeof setInterval> | undefined
/** whether a web page within a page may have left entries of its own */
let framed = false

/** from the bottom: for each entry that the history should have, the pages that are open there */
function levels() {
  return stack.flatMap((page, index) => {
    const pages = stack.slice(0, index + 1)
    return [pages, ...[...page.layers].map(() => pages)]
  })
}

/** A page that waits to hand something to functions of the page below cannot do so after a reload. */
function historyEntry(depth: number, pages: OpenPage[]): Entry {
  const lasting = pages.findIndex((page) => page.results)
  return {
    depth,
    pages: (lasting < 0 ? pages : pages.slice(0, lasting)).map((page) => ({ path: page.info.path, query: page.query })),
  }
}

function write(how: 'pushState' | 'replaceState', depth: number, pages: OpenPage[]) {
  const page = pages.at(-1)!
  history[how](historyEntry(depth, pages), '', `#${writeLink(page.info.path, page.query)}`)
}

function updateHistory() {
  if (travelling) return
  const wanted = levels()
  if (!wanted.length) return
  if (currentDepth >= wanted.length) return travel(wanted.length - 1 - currentDepth)
  write('replaceState', currentDepth, wanted[currentDepth]!)
  while (currentDepth < wanted.length - 1) write('pushState', ++currentDepth, wanted[currentDepth]!)
}

/**
 * Goes back in the history. Passing an entry that a web page within a page has left raises no event, so after such a page
 * it goes again if nothing happens for two seconds, counted in ticks, since a busy phone may be late. Elsewhere the
 * browser is only slow, and a second step would close another page or leave the app.
 */
function travel(steps: number) {
  framed ||= frames.length > 0
  let ticks = 0
  travelling = setInterval(() => {
    if (!framed || ++ticks < 20) return
    arrive()
    updateHistory()
  }, 100)
  history.go(steps)
}

function arrive() {
  clearInterval(travelling)
  travelling = undefined
}

function followHistory(entry: Entry | null) {
  const own = travelling
  arrive()
  framed = false
  if (!entry?.pages) {
    currentDepth++ // an address typed by hand makes an entry of its own
    openAddress()
  } else {
    const from = currentDepth
    currentDepth = entry.depth
    if (!own) {
      for (let depth = from; depth > currentDepth; depth--) closeTopmost()
      // don't reopen pages that were above other ones, such as those of another login
      const fits = stack.every(({ info }, index) => info.path === (entry.pages[index]?.path ?? info.path))
      const above = fits ? entry.pages.slice(stack.length) : []
      for (const { path, query } of above) openPage(topPage.value, path, query)
    }
  }
  updateHistory()
}

function openAddress(fallback = '') {
  const { path, query } = readLink(location.hash.slice(1) || fallback)
  relaunch(path, query)
  if (!topPage.value) relaunch(fallback)
}

export function connectHistory(entryPage: string) {
  const entry = history.state as Entry | null
  if (entry?.pages?.length) {
    currentDepth = entry.depth
    restorePages(entry.pages)
  }
  if (!topPage.value) openAddress(entryPage)
  watch(levels, updateHistory, { immediate: true })
  addEventListener('popstate', (event) => followHistory(event.state as Entry | null))
}
