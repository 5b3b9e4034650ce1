import './otherBills'
