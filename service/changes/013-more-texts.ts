/** Repeats the first migration, since more fields are text now. */
export { change } from './001-texts'
