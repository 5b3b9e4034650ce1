import type { Layer } from '@/platform/layer'
import { mayLocate } from '@/platform/place'
import { loading, toast } from '@/shell/feedback'
import { locate, pickPlace } from './geocoder'

/** Lets the user pick a place, if positioning is allowed. */
export async function findPlace(layer: Layer) {
  if (await mayLocate()) return pickPlace(layer)
  toast('获取位置失败！')
}

/** Lets the user pick a place, and adds its district if that can be found. */
export async function findDistrict(layer: Layer) {
  const place = await findPlace(layer)
  if (!place) return
  const { address, lat, lng } = place
  const known = lat !== undefined && lng !== undefined
  const located = known && (await loading('查询中', locate({ lat, lng }), false).catch(() => undefined))
  return { address, lat, lng, district: located ? located.ad_info : undefined }
}
