import './batch'
import './contracts'
import './credit'
import './people'
