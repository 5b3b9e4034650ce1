/**
 * Keeps the whole app on the phone, for a start without a line. The build writes above this what there is: `folder`, where
 * the files of this version lie, and `packs`, the names of files by what they hold. So a new version fetches only the packs
 * that have changed.
 */
/* global folder, packs */
const types = { js: 'text/javascript', css: 'text/css', svg: 'image/svg+xml' }
const addressOf = (name) => new URL(name, location.origin + folder)

const keys = new Map()
for (const [pack, names] of Object.entries(packs))
  for (const name of names) keys.set(addressOf(name).pathname, new URL(`${name}?${pack}`, location.origin).href)
const keyOf = (name) => keys.get(addressOf(name).pathname)
/**
 * Under its folder each version has a list of its addresses and their keys: a page that was open before an update goes on
 * with the files that it began with.
 */
const list = addressOf('').href

const cacheName = 'files'
const opened = caches.open(cacheName)
const keptKeys = async () => (await (await opened).keys()).map(({ url }) => url)

async function fetchWhole(address) {
  const answer = await fetch(address, { cache: 'no-cache', priority: 'low' })
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  return answer
}

/** One after another, since the user is at work meanwhile. */
async function fetchNew() {
  const kept = new Set(await keptKeys())
  const cache = await opened
  for (const [pack, names] of Object.entries(packs)) {
    if (names.every((name) => kept.has(keyOf(name)))) continue
    if (names.length === 1) {
      const answer = await fetchWhole(addressOf(names[0]))
      // without its address: a script would look for others in the folder of the version that it came with
      await cache.put(keyOf(names[0]), new Response(answer.body, answer))
      continue
    }
    const texts = await (await fetchWhole(addressOf(`${pack}.json`))).json()
    for (const name of names) {
      const type = types[name.split('.').at(-1)]
      await cache.put(keyOf(name), new Response(texts[name], { headers: { 'content-type': type } }))
    }
  }
  await cache.put(list, new Response(JSON.stringify([...keys])))
}

const keysIn = async (list) => new Map(await (await (await opened).match(list))?.json())
async function keptFor(pathname) {
  const key = keys.get(pathname) ?? (await keysIn(pathname.replace(/[^/]+$/, ''))).get(pathname)
  return key && (await opened).match(key, { ignoreVary: true })
}

async function removeOld(former = '') {
  const current = new Set([list, ...keys.values(), former, ...(await keysIn(former)).values()])
  for (const key of await keptKeys()) if (!current.has(key)) await (await opened).delete(key)
  for (const name of await caches.keys()) if (name !== cacheName) await caches.delete(name)
}

async function install() {
  try {
    await fetchNew()
  } catch (error) {
    // no room for both
    if (error.name !== 'QuotaExceededError') throw error
    await removeOld()
    await fetchNew()
  }
  await skipWaiting()
}
async function activate() {
  await clients.claim()
  await removeOld((await keptKeys()).findLast((key) => key.endsWith('/') && key !== list))
}

addEventListener('install', (event) => event.waitUntil(install()))
addEventListener('activate', (event) => event.waitUntil(activate()))
addEventListener('fetch', (event) => {
  const { method, url } = event.request
  const { origin, pathname } = new URL(url)
  const known = keys.has(pathname) || pathname.startsWith('/assets/')
  if (!known || origin !== location.origin || method !== 'GET') return
  // without the catch, a phone whose storage is broken would never see the app again
  const kept = keptFor(pathname).catch(console.debug)
  event.respondWith(kept.then((answer) => answer ?? fetch(event.request)))
})
