/*
 * Looks up codes in the real area table.
 */
import { expect, test } from 'vitest'
import { regionPath, regions } from './region'

test('a region code returns the names of its levels', async () => {
  const table = await regions()
  const names = (code?: string | number) => regionPath(table, code).map((region) => region.name)
  expect(names('440305')).toEqual(['广东省', '深圳市', '南山区'])
  // A number matches the codes, which are text, and a city's code ends the path there.
  expect(names(441900)).toEqual(['广东省', '东莞市'])
  expect(names('1')).toEqual([])
  expect(names()).toEqual([])
})
