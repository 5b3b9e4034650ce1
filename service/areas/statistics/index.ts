import './contractBills'
import './otherPayments'
import './taxes'
