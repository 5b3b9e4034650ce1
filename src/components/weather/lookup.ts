import type { Position } from '@/platform/place'
import { config } from '@/utils/config'
import { fetchJson } from '@/utils/fetchJson'
import { addressAt } from '@/utils/geocoder'

/**
 * Addresses and keys of the weather providers. Those that the build doesn't set are answered by the app's own service.
 */
const env = import.meta.env
const weatherEndpoint = (path: string) => `${config.commom_api_url}/weather/${path}`

export interface Place {
  province: string
  city: string
  county: string
}

interface Hour {
  /** "20261222090000" */
  update_time: string
  weather_code: string
  degree: string | number
}

export interface Forecast {
  observe: {
    degree: string | number
    humidity: string | number
    pressure: string | number
    weather_short: string
    weather_code: string
    /** its name, as in 东北风 */
    wind_direction: string
    wind_power: string | number
  }
  forecast_1h: Hour[]
  index: Record<string, { name: string; info: string }>
  tips: { observe: string[] }
}

/** The weather at the phone's location, which the provider finds by itself. */
export const currentWeather = () =>
  fetchJson<{ weather: string; city: string; temperature: string | number }>(
    env.VITE_WEATHER_NOW_URL || weatherEndpoint('now'),
    {
      key: env.VITE_WEATHER_KEY ?? '',
      secret: env.VITE_WEATHER_SECRET ?? '',
    },
  )

/** The district of a position; undefined if the map provider doesn't know it. */
export async function placeAt(position: Position): Promise<Place | undefined> {
  const { address_component: known } = await addressAt(position)
  return known && { province: known.province, city: known.city, county: known.district }
}

/** The forecast for a district; undefined if the provider doesn't know it. */
export async function forecastFor(place: Place): Promise<Forecast | undefined> {
  const { data } = await fetchJson<{ data?: Forecast }>(env.VITE_FORECAST_URL || weatherEndpoint('forecast'), {
    source: 'xw',
    weather_type: 'observe|alarm|air|forecast_1h|forecast_24h|index|limit|tips|rise',
    ...place,
  })
  return Object.keys(data?.observe ?? {}).length ? data : undefined
}

/** The provider's picture for a weather code. */
export const codePicture = (code: string) =>
  (env.VITE_WEATHER_PICTURES || '/weather/{code}.svg').replace('{code}', code)
