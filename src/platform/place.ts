import { toChinaGrid } from './chinaGrid'
import { platform } from './device'
import type { Layer } from './layer'
import { openView } from './view'

/** Latitude and longitude on the grid that all maps in China use. */
export interface Position {
  lat: number
  lng: number
}

/** What the map hands over when the user picks a place. One that was only typed may have no coordinates. */
export interface Place extends Partial<Position> {
  name: string
  address: string
}

/** No page can open the phone's settings, so the user is told where they are. */
export function whereToAllow() {
  if (!window.isSecureContext) return '手机只允许以 https 地址打开的应用定位，请联系管理员'
  if (platform === 'ios') return '请在手机的“设置 - 隐私与安全性 - 定位服务 - Safari浏览器网站”中允许定位'
  return '请在浏览器的“网站设置 - 位置信息”中允许本应用，并在手机设置中允许浏览器使用位置信息'
}

/** The message is fit to be shown. */
class NoPosition extends Error {
  constructor(
    /** the user, or the phone's settings, forbid it */
    readonly refused: boolean,
  ) {
    super(refused ? `没有定位权限。${whereToAllow()}` : '暂时无法获取当前位置')
  }
}

/** False where the user, or the phone's settings, have forbidden it. Otherwise the phone asks when it has to. */
export async function mayLocate() {
  const permission = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => undefined)
  return permission?.state !== 'denied'
}

export function currentPosition(): Promise<Position> {
  return new Promise((resolve, reject) => {
    // absent where the app was loaded without a certificate, which also counts as forbidden
    if (!navigator.geolocation) return reject(new NoPosition(true))
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(toChinaGrid({ lat: coords.latitude, lng: coords.longitude })),
      (error) => reject(new NoPosition(error.code === error.PERMISSION_DENIED)),
      { enableHighAccuracy: true, timeout: 15_000 },
    )
  })
}

/** Lets the user pick a place; undefined when they change their mind. `addressOf` names what only has coordinates. */
export async function choosePlace(
  layer: Layer,
  addressOf: (position: Position) => Promise<string>,
): Promise<Place | undefined> {
  const { default: PlaceView } = await import('./PlaceView.vue')
  return openView(PlaceView, layer, { addressOf })
}

/** Shows a place, and the way into the phone's own maps. */
export async function showPlace(layer: Layer, place: Omit<Place, 'name'>) {
  const { default: PlaceView } = await import('./PlaceView.vue')
  await openView(PlaceView, layer, { place })
}
