/**
 * The type of a page's `layer`: registers how to close a full-screen view, so that the back key closes it before the
 * page. Returns a function that unregisters it.
 */
export type Layer = (close: () => void) => () => void
