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
