import './otherBills'
import './decoration'
