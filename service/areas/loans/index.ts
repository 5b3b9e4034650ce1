import './bills'
import './lists'
import './money'
import './statistics'
import './terms'

export { remind as daily } from './reminders'
