import type { Layer } from '@/platform/layer'
import { mayLocate } from '@/platform/place'
import { loading, toast } from '@/shell/feedback'
import { locate, pickPlace } from './geocoder'

/** A place on the map, if the user may and wants to pick one. */
export async function findPlace(layer: Layer) {
  if (await mayLocate()) return pickPlace(layer)
  toast('获取位置失败！')
}

/** The same with the district that it lies in, as far as that can be told. */
export async function findDistrict(layer: Layer) {
  const place = await findPlace(layer)
  if (!place) return
  const { address, lat, lng } = place
  const known = lat !== undefined && lng !== undefined
  const located = known && (await loading('查询中', locate({ lat, lng }), false).catch(() => undefined))
  return { address, lat, lng, district: located ? located.ad_info : undefined }
}
