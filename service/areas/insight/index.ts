import './dues'
import './follows'
import './inbox'
