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
}

async function removeOld() {
  const current = new Set(keys.values())
  for (const key of await keptKeys()) if (!current.has(key)) await (await opened).delete(key)
  for (const name of await caches.keys()) if (name !== cacheName) await caches.delete(name)
}

addEventListener('install', (event) => event.waitUntil(fetchNew().then(() => skipWaiting())))
addEventListener('activate', (event) => event.waitUntil(removeOld().then(() => clients.claim())))
addEventListener('fetch', (event) => {
  const { method, url } = event.request
  const { origin, pathname } = new URL(url)
  const key = origin === location.origin && keys.get(pathname)
  if (!key || method !== 'GET') return
  const kept = opened.then((cache) => cache.match(key, { ignoreVary: true }))
  event.respondWith(kept.then((answer) => answer ?? fetch(event.request)))
})
