/**
 * Polyfills for phones older than 2023, such as the iPhone 7. `index.html` tells users of still older ones that the app
 * needs a newer phone.
 */
AbortSignal.timeout ??= (time) => {
  const over = new AbortController()
  setTimeout(() => over.abort(new DOMException('The time is up.', 'TimeoutError')), time)
  return over.signal
}
