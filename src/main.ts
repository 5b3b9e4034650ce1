import { entryPage } from './pages'
import { startAddresses } from './shell/address'
import { startApp } from './start'

const app = startApp()
startAddresses(entryPage)
app.mount('#app')

/** The keyboard takes half of the screen; the field that it types into stays in view. */
addEventListener('resize', () => {
  const field = document.activeElement
  if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
})
