/**
 * A page's `layer`: what covers the whole screen hands over how it is closed, so that the back key closes it before the
 * page, and gets back what takes it off again.
 */
export type Layer = (close: () => void) => () => void
