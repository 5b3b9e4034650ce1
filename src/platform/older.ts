/** What phones of before 2023 lack, an iPhone 7 for good. Still older ones read in `index.html` that the app needs a newer one. */
AbortSignal.timeout ??= (time) => {
  const over = new AbortController()
  setTimeout(() => over.abort(new DOMException('The time is up.', 'TimeoutError')), time)
  return over.signal
}
