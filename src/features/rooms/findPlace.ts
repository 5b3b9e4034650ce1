import type { Layer } from '@/platform/layer'
import { mayLocate } from '@/platform/place'
import { toast } from '@/shell/feedback'
import { pickPlace } from '@/utils/geocoder'

/** A place on the map, if the user may and wants to pick one. */
export async function findPlace(layer: Layer) {
  if (await mayLocate()) return pickPlace(layer)
  toast('获取位置失败！')
}
