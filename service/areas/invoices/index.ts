import './applications'
import './buyers'
