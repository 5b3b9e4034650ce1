/**
 * The gallery: every shared component in its states, in the real app, at /gallery/ while `npx vite` runs.
 *
 * To add a section, write `sections/NAME.vue`. It is a page like any other (`usePage()`, footer, popups, back key) and
 * stands in the list at once; its address is /gallery/#/gallery/sections/NAME. Put an `<h4>` before each state and
 * show what comes out with `print` from `../print`: `@select="print('select')"`, or, for a page that hands something
 * back, `open('/pagesB/select/selectHouse', { optionUseFlag: 1 }, { selectHouseResult: print('selectHouseResult') })`.
 */
import type { Component } from 'vue'
import { pageLoader } from '@/load'
import { pages } from '@/pages'
import { connectHistory } from '@/shell/address'
import { startApp } from '@/start'
import { signIn } from './signIn'

const files = import.meta.glob<{ default: Component }>(['./index.vue', './sections/*.vue'])
const own = Object.keys(files).map((file) => file.replace('./', 'gallery/').replace('.vue', ''))
const entry = 'gallery/index'

const app = startApp({
  pages: new Map([
    ...pages,
    ...own.map((path) => [path, { path, title: path.split('/').at(-1)!, pullDown: false, bare: false }] as const),
  ]),
  entry,
  load: (path) => files[`${path.replace('gallery/', './')}.vue`] ?? pageLoader(path),
})
await signIn()
connectHistory(entry)
app.mount('#app')
