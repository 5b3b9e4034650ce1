import './companies'
import './people'
import './notices'
import './stock'
import './subjects'
import './words'

export { deliverSubjects as start } from './subjects'
