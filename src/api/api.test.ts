import { expect, test } from 'vitest'
import type { Endpoint } from './endpoints'

const modules = import.meta.glob<Record<string, Record<string, Endpoint>>>('./*Api.ts', { eager: true })

test('the catalogue is complete: 14 modules, 875 paths besides the deletion of device administrators', () => {
  const all = Object.values(modules)
    .flatMap((module) => Object.values(module))
    .map((api) => Object.values(api))
  const paths = new Set(all.flat().map((endpoint) => endpoint.path))
  paths.delete('/api/newfunction/deviceAdminDel')
  expect([all.length, all.flat().length, paths.size]).toEqual([14, 885, 875])
})
