/** Whether the phone has fetched a newer version than the running one. */
export let hasNewerVersion = false

/** Resolves when nobody has touched the app for four seconds. */
const quiet = () =>
  new Promise<void>((done) => {
    const wait = () => setTimeout(end, 4000)
    let timer = wait()
    const touched = () => {
      clearTimeout(timer)
      timer = wait()
    }
    function end() {
      removeEventListener('pointerdown', touched)
      done()
    }
    addEventListener('pointerdown', touched)
  })

/**
 * Lets the service worker fetch the whole app, so that it starts offline and every page opens at once. Updates come the
 * same way, and take effect at the next start.
 */
export async function cacheApp() {
  const { serviceWorker } = navigator
  if (!import.meta.env.PROD || !serviceWorker) return // missing over plain http
  await quiet() // fetching now would delay the next page
  serviceWorker.addEventListener('controllerchange', async () => (hasNewerVersion = await isOutdated()))
  try {
    const kept = await serviceWorker.register('/sw.js')
    // phones that never close the app look for an update when it is shown again
    addEventListener('visibilitychange', () => document.hidden || kept.update().catch(console.debug))
  } catch (error) {
    console.debug('worker', error)
  }
}

/**
 * Whether the server, or the phone's cache, now has another version than the running one, as the script in `index.html`
 * tells.
 */
export async function isOutdated() {
  const own = document.querySelector<HTMLScriptElement>('script[type=module][src]')
  if (!own) return false
  try {
    const page = await fetch(location.pathname, { cache: 'no-store' })
    return page.ok && !(await page.text()).includes(new URL(own.src).pathname)
  } catch {
    return false
  }
}

/**
 * Restarts the app with the server's version at once, without waiting until the service worker has fetched all of it.
 */
export async function startNewest() {
  // offline, only the cached version can start
  const { ok } = await fetch('/', { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(15_000) })
  if (!ok) throw new Error('the server does not give the app')
  for (const name of (await globalThis.caches?.keys()) ?? [])
    await (await caches.open(name)).delete('/', { ignoreSearch: true })
  return restartApp()
}

/** Reloads the app. The promise never resolves, since a step in the history would stop the reload. */
export function restartApp() {
  location.reload()
  return new Promise<never>(() => {})
}
