import './deletion'
import './statement'
