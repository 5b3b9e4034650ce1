import './contractBills'
import './decorationReports'
import './otherPayments'
import './taxes'
