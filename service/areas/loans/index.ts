import './bills'
import './lists'
import './money'
import './terms'
