import { areaList } from '@vant/area-data'

const { province_list: provinces, city_list: cities, county_list: districts } = areaList

/** What a district and the regions above it are called, by its code. */
export const regionNames = (code = '') => ({
  province: provinces[`${code.slice(0, 2)}0000`] ?? '',
  city: cities[`${code.slice(0, 4)}00`] ?? '',
  area: districts[code] ?? '',
})

const rows = (names: Record<string, string>, begin = '') =>
  Object.entries(names)
    .filter(([code]) => code.startsWith(begin))
    .map(([id, name]) => ({ id, name }))

/** The districts of the city that a code lies in; where there are none, the provinces. */
export function regionsBeside(code = '') {
  const near = code && rows(districts, code.slice(0, 4))
  return near && near.length ? near : rows(provinces)
}

/** what the table puts between a province and the counties that belong to none of its cities */
const noCity = /^县$|直辖县/

/** An address from its province on, also where people have typed some of that before it. */
export function wholeAddress(code: string | undefined, address = '') {
  const { province, city, area } = regionNames(code)
  const names = [...new Set([province, city, area])].filter((name) => name && !noCity.test(name))
  const rest = names.reduce((text, name) => (text.startsWith(name) ? text.slice(name.length) : text), address)
  return names.join('') + rest
}
