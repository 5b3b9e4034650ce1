import './contacts'
