import { computed, markRaw, shallowReactive, type Component } from 'vue'
import { toast } from './feedback'
import type { Calls, GivenValues } from './given'

export type PageEvent = 'show' | 'hide' | 'pullDown' | 'bottom' | 'scroll' | 'tabTap'

/** The settings of a page. `path` is also the path of its file below `src`. */
export interface PageInfo {
  path: string
  title: string
  /** has pull to refresh */
  pullDown: boolean
  /** draws its own title bar */
  bare: boolean
  /** keeps its title, even if its opener passes another one */
  named?: boolean
  /** colour of the title bar, if not the usual one */
  bar?: string
}

/** An open page. It stays mounted while others cover it. */
export interface OpenPage {
  key: number
  info: PageInfo
  query: Record<string, string>
  title: string
  view?: Component
  /** the page from which it was opened; still needed after closing, since a save may finish later */
  below?: OpenPage
  results?: Calls
  given: boolean
  offers: Set<Calls>
  listeners: Map<PageEvent, Set<(detail?: any) => unknown>>
  layers: Set<() => void>
}

export interface Setup {
  pages: Map<string, PageInfo>
  tabs: readonly { path: string }[]
  entry: string
  load(path: string): (() => Promise<{ default: Component }>) | undefined
}

let setup: Setup
let nextKey = 1
const views = new Map<string, Component>()

/** from the bottom to the visible page */
export const stack = shallowReactive<OpenPage[]>([])
/** tab pages stay until a relaunch, even while another tab is shown */
const tabPages = shallowReactive<OpenPage[]>([])
/** the page from which the user last changed to another tab */
let formerTab: OpenPage | undefined
export const mountedPages = computed(() => [...new Set([...tabPages, ...stack])])
export const topPage = computed(() => stack.at(-1))

export function startStack(options: Setup) {
  setup = options
}

export const isTab = (page: OpenPage) => setup.tabs.some((tab) => tab.path === page.info.path)
export const isPageOpen = (page: OpenPage) => stack.includes(page) || tabPages.includes(page)

/** Makes a query of text: records become JSON, missing values are left out. */
function toQuery(values: object = {}): Record<string, string> {
  return Object.fromEntries(
    Object.entries(values)
      .filter(([, value]) => value !== undefined && value !== null)
      .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)]),
  )
}

/** Resolves paths such as "./add" and "../x/y" against the page that opens them. */
export function resolvePath(path: string, from?: OpenPage) {
  if (!path.startsWith('.')) return path.replace(/^\/+/, '')
  return new URL(path, `file:///${from?.info.path ?? ''}`).pathname.slice(1)
}

function makePage(path: string, query: object, below?: OpenPage, results?: Calls): OpenPage | undefined {
  const info = setup.pages.get(path)
  const load = info && setup.load(path)
  if (!load) {
    toast('开发中')
    return
  }
  const texts = toQuery(query)
  const page: OpenPage = shallowReactive({
    key: nextKey++,
    info,
    query: texts,
    title: (!info.named && (texts.cusTitle || texts.title)) || info.title,
    view: views.get(path),
    below,
    results,
    given: false,
    offers: markRaw(new Set<Calls>()),
    listeners: markRaw(new Map()),
    layers: shallowReactive(new Set<() => void>()),
  })
  if (!page.view) void loadView(page, load)
  return page
}

/** Thrown when a page's code can't be loaded, after the user was told why. */
export class PageGone extends Error {}

async function loadView(page: OpenPage, load: NonNullable<ReturnType<Setup['load']>>) {
  try {
    const view = markRaw((await load()).default)
    views.set(page.info.path, view)
    page.view = view
  } catch (error) {
    console.error(error)
    if (!isPageOpen(page)) return
    const told = error instanceof PageGone
    if (page === topPage.value && !told) toast('连接超时，请检查您的网络。')
    if (page.below) closePage(page)
    else if (told && isTab(page)) {
      tabPages.splice(tabPages.indexOf(page), 1) // a tap on its tab loads it again
      if (page === topPage.value && formerTab && isPageOpen(formerTab)) stack.splice(0, Infinity, formerTab)
    } else setTimeout(() => isPageOpen(page) && void loadView(page, load), 3000) // there is no page to go back to, so try again
  }
}

export function openPage(from: OpenPage | undefined, path: string, query: object = {}, results?: Calls) {
  if (from !== topPage.value) return
  path = resolvePath(path, from)
  if (setup.tabs.some((tab) => tab.path === path)) return switchTab(path)
  const page = makePage(path, query, from, results)
  if (page) stack.push(page)
}

export function replacePage(from: OpenPage, path: string, query: object = {}) {
  if (from !== topPage.value) return
  const page = makePage(resolvePath(path, from), query, from.below, from.results)
  if (page) stack.splice(-1, 1, page)
}

/** Closes all pages and opens this one. */
export function relaunch(path: string, query: object = {}) {
  path = resolvePath(path)
  const page = makePage(path, query)
  if (!page) return
  tabPages.splice(0, Infinity, ...(isTab(page) ? [page] : []))
  stack.splice(0, Infinity, page)
}

export function switchTab(path: string) {
  path = resolvePath(path)
  const alive = tabPages.find((page) => page.info.path === path)
  const page = alive ?? makePage(path, {})
  if (!page) return
  if (!alive) tabPages.push(page)
  if (stack[0]?.view) formerTab = stack[0]
  stack.splice(0, Infinity, page)
}

/** Closes hidden tab pages, so that they load afresh when they are opened again. */
export function renewTabs() {
  tabPages.splice(0, Infinity, ...tabPages.filter((page) => stack.includes(page)))
}

/** Reopens the pages of an earlier run, from the bottom. */
export function restorePages(pages: { path: string; query: object }[]) {
  const [first, ...others] = pages
  if (!first) return
  relaunch(first.path, first.query)
  for (const { path, query } of others) openPage(topPage.value, path, query)
}

/** Closes a page and all above it. */
export function closePage(page: OpenPage) {
  const at = stack.indexOf(page)
  if (at > 0) stack.splice(at)
  else if (at === 0 && !isTab(page)) relaunch(setup.entry)
}

export function back(from: OpenPage, to: number | string = 1, call?: keyof GivenValues) {
  const target = typeof to === 'number' ? pageBelow(from, to) : (findBelow(from, resolvePath(to, from)) ?? from.below)
  if (call && target) callOn(target, call)
  if (!stack.includes(from)) return closeBetween(from, target)
  // not enough pages lie below: a tab stays, any other page is replaced by the entry page
  if (!target) return closePage((isTab(stack[0]!) && stack[1]) || stack[0]!)
  const above = stack[stack.indexOf(target) + 1]
  if (stack.includes(target) && above) closePage(above)
}

/** If the user has left the page before its save finished, closes the pages between it and the target. */
function closeBetween(gone: OpenPage, target?: OpenPage) {
  let lowest: OpenPage | undefined
  for (let page = gone.below; page && page !== target; page = page.below) if (stack.includes(page)) lowest = page
  if (lowest && target) closePage(lowest)
}

export function pageBelow(from: OpenPage, steps: number): OpenPage | undefined {
  let page: OpenPage | undefined = from
  for (; steps > 0 && page; steps--) page = page.below
  return page
}

function findBelow(from: OpenPage, path: string) {
  let page = from.below
  while (page && page.info.path !== path) page = page.below
  return page
}

type Take = ((given: unknown) => unknown) | undefined

/**
 * Calls a function that a page offers, if it is open and offers it. The page's own offer comes before its components'.
 */
export function callOn<Name extends keyof GivenValues>(page: OpenPage, name: Name, argument?: GivenValues[Name]) {
  if (!isPageOpen(page)) return
  const offer = [...page.offers].find((calls) => name in calls)
  return (offer?.[name] as Take)?.(argument)
}

/** Hands a selection to the page below and closes this page. Further taps are ignored. */
export function give<Name extends keyof GivenValues>(from: OpenPage, name: Name, result: GivenValues[Name]) {
  if (from.given || !isPageOpen(from)) return
  from.given = true
  const call = from.results?.[name] as Take
  if (call) call(result)
  else if (from.below) callOn(from.below, name, result)
  back(from)
}

/** Handles the phone's back key: closes the top popup, else the page. Returns false if there is nothing to close. */
export function closeTopmost() {
  const page = topPage.value
  const layer = page && [...page.layers].at(-1)
  if (layer) {
    page.layers.delete(layer)
    layer()
  } else if (stack.length > 1) stack.pop()
  else return false
  return true
}

export const emitPageEvent = (page: OpenPage, event: PageEvent, detail?: unknown) =>
  runAll([...(page.listeners.get(event) ?? [])], detail)

/** Runs all listeners, and resolves when all have ended, even if some fail. */
export async function runAll(listeners: ((detail?: any) => unknown)[], detail?: unknown) {
  for (const result of await Promise.allSettled(listeners.map(async (run) => run(detail)))) {
    // a text was already shown to the user; anything else is a bug and must be reported
    if (result.status === 'rejected' && typeof result.reason !== 'string') reportError(result.reason)
  }
}
