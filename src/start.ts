import { createApp } from 'vue'
import { sendWith } from './api/endpoints'
import App from './App.vue'
import { load } from './load'
import { entryPage, pages, tabs } from './pages'
import { toast, toastSuccess } from './shell/feedback'
import { startStack } from './shell/stack'
import { chooseServer } from './utils/config'
import { request } from './utils/request'
import { isLogin } from './utils/session'
import './theme.css'

/** Everything that must stand before the first page opens. The app is mounted by whoever starts it. */
export function startApp() {
  chooseServer()
  sendWith(request)
  startStack({ pages, tabs, entry: entryPage, load })
  const app = createApp(App)
  Object.assign(app.config.globalProperties, { $Toast: toast, $ToastSuccess: toastSuccess, $isLogin: isLogin })
  return app
}
