import './contractBills'
