import './contacts'
import './named'
import './staff'
