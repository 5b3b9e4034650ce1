import { inject, onMounted, onUnmounted, type InjectionKey, type Ref } from 'vue'
import { rememberFocus } from './focus'
import type { Calls, GivenValues } from './given'
import { readLink } from './links'
import {
  back,
  callOn,
  pageBelow,
  give,
  openPage,
  replacePage,
  runAll,
  topPage,
  type OpenPage,
  type PageEvent,
} from './stack'

export interface Page {
  query: Record<string, string>
  open(path: string, query?: object, results?: Calls): void
  /** Opens a link from the service; `extra` overrides values of its query. */
  openLink(link: string | null | undefined, extra?: object): void
  /** Opens a page in place of this one. */
  replace(path: string, query?: object): void
  /** Closes a number of pages, or all above the page with this path; before that, calls `call` there. */
  back(to?: number | string, call?: keyof GivenValues): void
  /** Calls a function that a page below offers, and returns its result. */
  below<Name extends keyof GivenValues>(name: Name, argument?: GivenValues[Name], depth?: number): unknown
  /** Hands a selection to the page below, once, and goes back. */
  give<Name extends keyof GivenValues>(name: Name, result: GivenValues[Name]): void
  /** Sets the functions that pages above may call. */
  offer(calls: Calls): void
  on(event: PageEvent, run: (detail?: any) => unknown): void
  /**
   * Registers an open popup, which the back key closes before the page. Returns a function that unregisters it and
   * moves the focus back.
   */
  layer(close: () => void): () => void
  /** The title bar's text, unless the page was opened with one. */
  setTitle(text: string): void
}

export const pageKey: InjectionKey<OpenPage> = Symbol('page')
/** the element for the bars at a page's bottom */
export const footerKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('footer')

export function usePage(): Page {
  const page = inject(pageKey, () => topPage.value!, true)
  return {
    query: page.query,
    open: (path, query, results) => openPage(page, path, query, results),
    openLink(link, extra) {
      const { path, query } = readLink(link ?? '')
      openPage(page, path, { ...query, ...extra })
    },
    replace: (path, query) => replacePage(page, path, query),
    back: (to, call) => back(page, to, call),
    below(name, argument, depth = 1) {
      const target = pageBelow(page, depth)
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
      // the first `show` comes once the page is mounted
      onMounted(() => {
        set.add(run)
        if (event === 'show' && topPage.value === page) void runAll([run])
      })
      onUnmounted(() => set.delete(run))
    },
    layer(close) {
      page.layers.add(close)
      const back = rememberFocus()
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
