/** Whether the phone has got a newer version than the one that runs. */
export let renewed = false

/** Comes when nobody has touched the app for a while. */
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
 * Has the phone fetch the whole app, so that it starts without a line and every page opens at once. What a new version
 * changes comes the same way, and is there at the next start.
 */
export async function keepApp() {
  const { serviceWorker } = navigator
  if (!import.meta.env.PROD || !serviceWorker) return // absent where the app was loaded without a certificate
  await quiet() // fetching would make the next page wait
  serviceWorker.addEventListener('controllerchange', async () => (renewed = await isOutdated()))
  try {
    const kept = await serviceWorker.register('/sw.js')
    // whoever never closes the app hears of a new version on coming back to it
    addEventListener('visibilitychange', () => document.hidden || kept.update().catch(console.debug))
  } catch (error) {
    console.debug('worker', error)
  }
}

/** The page that is given now, by the phone or by the server, starts another script than this one did. */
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

/** Goes on with the version that the server has now, instead of waiting until the phone has fetched all of it. */
export async function startNewest() {
  // without a line, only what was kept can start
  const { ok } = await fetch('/', { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(15_000) })
  if (!ok) throw new Error('the server does not give the app')
  for (const name of (await globalThis.caches?.keys()) ?? [])
    await (await caches.open(name)).delete('/', { ignoreSearch: true })
  return startAnew()
}

/** Never ends, since any step through the history would stop it. */
export function startAnew() {
  location.reload()
  return new Promise<never>(() => {})
}
