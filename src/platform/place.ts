import { toChinaGrid } from './chinaGrid'
import { platform } from './device'
import type { Layer } from './layer'
import { openView } from './view'

/** Latitude and longitude in GCJ-02, the grid of all maps in China. */
export interface Position {
  lat: number
  lng: number
}

/** A place that the user picked. A typed place may lack coordinates. */
export interface Place extends Partial<Position> {
  name: string
  address: string
}

/** Tells the user where to allow positioning, since a web page can't open the phone's settings. */
export function positioningHint() {
  if (!window.isSecureContext) return '手机只允许以 https 地址打开的应用定位，请联系管理员'
  if (platform === 'ios') return '请在手机的“设置 - 隐私与安全性 - 定位服务 - Safari浏览器网站”中允许定位'
  return '请在浏览器的“网站设置 - 位置信息”中允许本应用，并在手机设置中允许浏览器使用位置信息'
}

/** Thrown when the position is unknown. Its message is meant for the user. */
class NoPosition extends Error {
  constructor(
    /** the user, or the phone's settings, forbid it */
    readonly refused: boolean,
  ) {
    super(refused ? `没有定位权限。${positioningHint()}` : '暂时无法获取当前位置')
  }
}

/** Returns false if the user or the phone's settings forbid positioning. Otherwise the phone asks when needed. */
export async function mayLocate() {
  const permission = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => undefined)
  return permission?.state !== 'denied'
}

export function currentPosition(): Promise<Position> {
  return new Promise((resolve, reject) => {
    // missing over plain http, which counts as forbidden
    if (!navigator.geolocation) return reject(new NoPosition(true))
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(toChinaGrid({ lat: coords.latitude, lng: coords.longitude })),
      (error) => reject(new NoPosition(error.code === error.PERMISSION_DENIED)),
      { enableHighAccuracy: true, timeout: 15_000 },
    )
  })
}

/** Lets the user pick a place; undefined if they cancel. `addressOf` finds the address of a position. */
export async function openPlacePicker(
  layer: Layer,
  addressOf: (position: Position) => Promise<string>,
): Promise<Place | undefined> {
  const { default: PlaceView } = await import('./PlaceView.vue')
  return openView(PlaceView, layer, { addressOf })
}

/** Shows a place, with a link to the phone's own maps. */
export async function showPlace(layer: Layer, place: Omit<Place, 'name'>) {
  const { default: PlaceView } = await import('./PlaceView.vue')
  await openView(PlaceView, layer, { place })
}
