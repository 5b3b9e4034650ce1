import './applications'
import './buyers'
import './statistics'
