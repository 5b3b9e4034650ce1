import { watch } from 'vue'
import { entryPage } from './pages'
import { connectHistory } from './shell/address'
import { toast } from './shell/feedback'
import { relaunch } from './shell/stack'
import { startApp } from './start'
import { reconnections } from './utils/line'

const app = startApp()
connectHistory(entryPage)
// older browsers keep the text of `index.html` that says so
if ('findLast' in Array.prototype) app.mount('#app')

/** Marks pictures that failed to load, which are loaded again once the phone is back online. */
function mark({ target, type }: Event) {
  if (target instanceof HTMLImageElement) target.toggleAttribute('data-lost', type === 'error')
}
for (const type of ['load', 'error']) addEventListener(type, mark, true)
watch(reconnections, () => {
  for (const picture of document.querySelectorAll<HTMLImageElement>('[data-lost]')) picture.src += ''
})

/** Restarts if the user has switched team or account in another tab: changes made here would be stored there. */
addEventListener('storage', ({ key, newValue }) => {
  if (key !== 'houseUserInfo' || newValue) return
  relaunch(entryPage)
  toast('已在其他窗口切换团队或账号')
})

/** Keeps the field that the user types into in view when the keyboard opens. */
addEventListener('resize', () => {
  const field = document.activeElement
  if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
})
