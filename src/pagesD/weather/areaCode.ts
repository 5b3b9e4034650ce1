import type { Region } from '@/utils/region'

/**
 * The codes of a province, a city and a district, as far as their names are known: of two, four and six digits. A name
 * that stands in the table several times means the last one.
 */
export function getAreaCodeArr(table: Region[], province?: string, city?: string, district?: string): string[] {
  const cities = table.flatMap((region) => region.child ?? [])
  const districts = cities.flatMap((region) => region.child ?? [])
  return [
    table.find(({ name }) => name === province)?.code.slice(0, 2),
    cities.findLast(({ name }) => name === city)?.code.slice(0, 4),
    districts.findLast(({ name }) => name === district)?.code,
  ].filter((code) => code !== undefined)
}
