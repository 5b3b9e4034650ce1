/** Lists the endpoints of `src/api` that the local service doesn't answer. */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Endpoint } from '../src/api/endpoints'
import { loadAreas } from './kernel/areas'
import { endpointAddress, servedEndpoints } from './kernel/serve'

// The areas have to be loaded before `servedEndpoints` is looked at below, or endpoints that have
// a handler could be listed as missing.
await loadAreas()
const folder = join(import.meta.dirname, '../src/api')
let missing = 0
let all = 0
for (const file of readdirSync(folder).filter((name) => name.endsWith('Api.ts'))) {
  // Takes a single export from each module, the first by name, so an API module should export its
  // catalogue and nothing else.
  const [[name, api]] = Object.entries(
    (await import(join(folder, file))) as Record<string, Record<string, Endpoint>>,
  ) as [[string, Record<string, Endpoint>]]
  const open = Object.entries(api).filter(([, endpoint]) => !servedEndpoints.has(endpointAddress(endpoint)))
  all += Object.keys(api).length
  missing += open.length
  if (open.length) console.log(`${name}: ${open.length}\n  ${open.map(([key]) => key).join(', ')}\n`)
}
// With 3 of 40 endpoints open, this prints "37 of 40".
console.log(`${all - missing} of ${all} endpoint functions are answered`)
