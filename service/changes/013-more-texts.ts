/** More of what is text counts as such, as the first change said of the rest. */
export { change } from './001-texts'
