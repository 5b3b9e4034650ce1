import './companies'
import './people'
import './notices'
import './stock'
import './subjects'
import './words'

export { supplySubjects as start } from './subjects'
