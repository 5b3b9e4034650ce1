import { areaList } from '@vant/area-data'

const { province_list: provinces, city_list: cities, county_list: districts } = areaList

/** The names of a district, its city and province, by its code. */
export const regionNames = (code = '') => ({
  province: provinces[`${code.slice(0, 2)}0000`] ?? '',
  city: cities[`${code.slice(0, 4)}00`] ?? '',
  area: districts[code] ?? '',
})

const regionRows = (names: Record<string, string>, begin = '') =>
  Object.entries(names)
    .filter(([code]) => code.startsWith(begin))
    .map(([id, name]) => ({ id, name }))

/** The districts of a code's city, or all provinces if it has none. */
export function regionsBeside(code = '') {
  const near = code && regionRows(districts, code.slice(0, 4))
  return near && near.length ? near : regionRows(provinces)
}

/** placeholders in the table for counties without a city */
const noCity = /^县$|直辖县/

/** An address with its region, which may already be part of the typed text. */
export function wholeAddress(code: string | undefined, address = '') {
  const { province, city, area } = regionNames(code)
  const names = [...new Set([province, city, area])].filter((name) => name && !noCity.test(name))
  const rest = names.reduce((text, name) => (text.startsWith(name) ? text.slice(name.length) : text), address)
  return names.join('') + rest
}
