import { inject, onMounted, onUnmounted, type InjectionKey, type Ref } from 'vue'
import { wayBack } from './focus'
import type { Calls, Given } from './given'
import { readLink } from './links'
import { back, callOn, down, give, open, replace, runAll, top, type Opened, type PageEvent } from './stack'

export interface Page {
  query: Record<string, string>
  open(path: string, query?: object, results?: Calls): void
  /** Opens a ready link of the service; `extra` is laid over its query. */
  openLink(link: string | null | undefined, extra?: object): void
  /** Opens a page in place of this one. */
  replace(path: string, query?: object): void
  /** Closes n pages, or all above the page with this path; `call` runs there first. */
  back(to?: number | string, call?: keyof Given): void
  /** Calls what a page below offers, and gives its answer. */
  below<Name extends keyof Given>(name: Name, argument?: Given[Name], depth?: number): unknown
  /** Hands a selection to the page below, once, and goes back. */
  give<Name extends keyof Given>(name: Name, result: Given[Name]): void
  /** What pages above may call. */
  offer(calls: Calls): void
  on(event: PageEvent, run: (detail?: any) => unknown): void
  /** An open popup: the back key closes it before the page. The answer takes it off again, and leads back to what was touched. */
  layer(close: () => void): () => void
  /** The title bar's text, unless the page was opened with one. */
  setTitle(text: string): void
}

export const pageKey: InjectionKey<Opened> = Symbol('page')
/** where the bars at a page's bottom go */
export const footerKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('footer')

export function usePage(): Page {
  const page = inject(pageKey, () => top.value!, true)
  return {
    query: page.query,
    open: (path, query, results) => open(page, path, query, results),
    openLink(link, extra) {
      const { path, query } = readLink(link ?? '')
      open(page, path, { ...query, ...extra })
    },
    replace: (path, query) => replace(page, path, query),
    back: (to, call) => back(page, to, call),
    below(name, argument, depth = 1) {
      const target = down(page, depth)
      return target && callOn(target, name, argument)
    },
    give: (name, result) => give(page, name, result),
    offer(calls) {
      page.offers.add(calls)
      onUnmounted(() => page.offers.delete(calls))
    },
    on(event, run) {
      const set = page.listeners.get(event) ?? new Set()
      page.listeners.set(event, set)
      // a page is shown for the first time when it is there to be seen
      onMounted(() => {
        set.add(run)
        if (event === 'show' && top.value === page) void runAll([run])
      })
      onUnmounted(() => set.delete(run))
    },
    layer(close) {
      page.layers.add(close)
      const back = wayBack()
      return () => {
        page.layers.delete(close)
        back()
      }
    },
    setTitle(text) {
      if (!page.query.title) page.title = text
    },
  }
}
