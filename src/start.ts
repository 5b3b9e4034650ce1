/*
 * Chooses the server, hands over the request function and gives the page stack its setup before it
 * creates the Vue app.
 */
import './platform/older'
import { createApp } from 'vue'
import { sendWith } from './api/endpoints'
import App from './App.vue'
import { shownPageLoader } from './load'
import { entryPage, pages, tabs } from './pages'
import { toast, toastSuccess } from './shell/feedback'
import { startStack, type Setup } from './shell/stack'
import { applyStoredServer } from './utils/config'
import { request } from './utils/request'
import { isLogin } from './utils/session'
import './theme.css'

/** Prepares the app, which the caller then mounts. `setup` adds pages, as the gallery does. */
export function startApp(setup?: Partial<Setup>) {
  applyStoredServer()
  sendWith(request)
  // Spread last, so a given key replaces the default as a whole: `pages` in `setup` has to contain
  // the usual pages too if they are to open.
  startStack({ pages, tabs, entry: entryPage, load: shownPageLoader, ...setup })
  const app = createApp(App)
  Object.assign(app.config.globalProperties, { $Toast: toast, $ToastSuccess: toastSuccess, $isLogin: isLogin })
  return app
}
