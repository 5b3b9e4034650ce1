import './dues'
import './inbox'
