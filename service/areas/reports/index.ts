import './deletion'
import './statement'
import './subjects'
