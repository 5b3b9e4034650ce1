// @vitest-environment node
import { expect, test } from 'vitest'
import { wholeAddress } from './regions'

// Names already typed are stripped in the order province, city, district, then all are put in
// front; a placeholder city such as 县 is left out.
test.each([
  ['310115', '云栖路88号', '上海市浦东新区云栖路88号'],
  ['310115', '浦东新区云栖路88号', '上海市浦东新区云栖路88号'],
  ['330106', '浙江省杭州市文三路1号', '浙江省杭州市西湖区文三路1号'],
  ['500229', '和平路2号', '重庆市城口县和平路2号'],
  ['469006', '万州大道3号', '海南省万宁市万州大道3号'],
  [undefined, '云栖路88号', '云栖路88号'],
])('in region %s, the address %s becomes %s', (code, typed, whole) => {
  expect(wholeAddress(code, typed)).toBe(whole)
})
