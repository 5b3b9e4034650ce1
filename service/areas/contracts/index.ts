import './contracts'
import './credit'
import './people'
