import './bills'
import './lists'
import './money'
import './statistics'
import './terms'

export { remindOfInstalments as daily } from './reminders'
