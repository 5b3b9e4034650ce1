// @vitest-environment node
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { loadAreas } from '../../service/kernel/areas'
import { endpointAddress, servedEndpoints } from '../../service/kernel/serve'
import type { Endpoint } from './endpoints'

const modules = import.meta.glob<Record<string, Record<string, Endpoint>>>('./*Api.ts', { eager: true })
/**
 * Merges the exports of all modules, so that an endpoint is found by the two names used in pages,
 * as in `catalogue.loginApi.appLogin`.
 */
const catalogue = Object.assign({}, ...Object.values(modules)) as Record<string, Record<string, Endpoint>>

test('every endpoint that a page calls has a handler', async () => {
  await loadAreas()
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /\.(vue|ts)$/.test(file))
  // A search in the plain text, so mentions in comments and tests count as calls too.
  const named = files.flatMap((file) => readFileSync(`src/${file}`, 'utf8').match(/\b\w+Api\.\w+/g) ?? [])
  const unanswered = [...new Set(named)].filter((name) => {
    const [module, endpoint] = name.split('.') as [string, string]
    // A match that is no endpoint is passed over: "workApi.ts" in a comment would look for an
    // endpoint `ts`, which the catalogue lacks.
    return catalogue[module]?.[endpoint] && !servedEndpoints.has(endpointAddress(catalogue[module][endpoint]))
  })
  expect(unanswered).toEqual([])
})
