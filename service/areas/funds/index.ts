import './flowLists'
import './reconciliation'
import './register'
import './transfers'
