import type { Layer } from '@/platform/layer'
import { mayLocate } from '@/platform/place'
import { withLoading, toast } from '@/shell/feedback'
import { addressAt, pickPlace } from './geocoder'

/** Lets the user pick a place, if positioning is allowed. */
export async function pickPlaceIfAllowed(layer: Layer) {
  if (await mayLocate()) return pickPlace(layer)
  toast('获取位置失败！')
}

/** Lets the user pick a place, and adds its district if that can be found. */
export async function pickPlaceWithDistrict(layer: Layer) {
  const place = await pickPlaceIfAllowed(layer)
  if (!place) return
  const { address, lat, lng } = place
  const known = lat !== undefined && lng !== undefined
  const located = known && (await withLoading('查询中', addressAt({ lat, lng }), false).catch(() => undefined))
  return { address, lat, lng, district: located ? located.ad_info : undefined }
}
