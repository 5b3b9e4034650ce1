import { watch } from 'vue'
import { entryPage } from './pages'
import { startAddresses } from './shell/address'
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

/** The keyboard takes half of the screen; the field that it types into stays in view. */
addEventListener('resize', () => {
  const field = document.activeElement
  if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
})
