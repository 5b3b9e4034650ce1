import { watch } from 'vue'
import { entryPage } from './pages'
import { startAddresses } from './shell/address'
import { toast } from './shell/feedback'
import { relaunch } from './shell/stack'
import { startApp } from './start'
import { lineBack } from './utils/line'

const app = startApp()
startAddresses(entryPage)
// with less than this, a browser is too old, and the text that says so stays
if ('findLast' in Array.prototype) app.mount('#app')

/** A picture that did not come leaves its place empty until the line is back. */
function mark({ target, type }: Event) {
  if (target instanceof HTMLImageElement) target.toggleAttribute('data-lost', type === 'error')
}
for (const type of ['load', 'error']) addEventListener(type, mark, true)
watch(lineBack, () => {
  for (const picture of document.querySelectorAll<HTMLImageElement>('[data-lost]')) picture.src += ''
})

/** In another tab the user went on in another team, or as somebody else: what stands here would be stored there. */
addEventListener('storage', ({ key, newValue }) => {
  if (key !== 'houseUserInfo' || newValue) return
  relaunch(entryPage)
  toast('已在其他窗口切换团队或账号')
})

/** The keyboard takes half of the screen; the field that it types into stays in view. */
addEventListener('resize', () => {
  const field = document.activeElement
  if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
})
