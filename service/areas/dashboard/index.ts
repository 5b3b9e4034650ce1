import './messages'
import './panel'
