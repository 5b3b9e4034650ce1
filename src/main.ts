import { entryPage } from './pages'
import { startAddresses } from './shell/address'
import { startApp } from './start'

const app = startApp()
startAddresses(entryPage)
app.mount('#app')
