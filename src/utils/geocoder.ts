import type { Layer } from '@/platform/layer'
import { openPlacePicker, type Position } from '@/platform/place'
import { config } from './config'
import { fetchJson } from './fetchJson'

/** The address of a position, with its district if that is known. */
interface Located {
  address: string
  address_component?: { province: string; city: string; district: string }
  ad_info?: { adcode: string; province: string; city: string; district: string; name: string }
}

const env = import.meta.env

export async function addressAt({ lat, lng }: Position): Promise<Located> {
  const url = env.VITE_GEOCODER_URL || `${config.commom_api_url}/weather/geocoder`
  const { result } = await fetchJson<{ result: Located }>(url, {
    key: env.VITE_GEOCODER_KEY ?? '',
    location: `${lat},${lng}`,
    coord_type: '1',
    poi_options: 'policy=2;radius=600;page_size=20;page_index=1',
  })
  return result
}

/** Lets the user pick a place; undefined if they cancel. */
export const pickPlace = (layer: Layer) =>
  openPlacePicker(layer, async (position) => (await addressAt(position)).address)
