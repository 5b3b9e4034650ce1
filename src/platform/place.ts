import { toChinaGrid } from './chinaGrid'

/** Latitude and longitude on the grid that all maps in China use. */
export interface Position {
  lat: number
  lng: number
}

/** What the map hands over when the user picks a place. */
export interface Place extends Position {
  name: string
  address: string
}

/** The message is fit to be shown. */
export class NoPosition extends Error {
  constructor(
    /** the user, or the phone's settings, forbid it */
    readonly refused: boolean,
  ) {
    super(refused ? '没有定位权限' : '暂时无法获取当前位置')
  }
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
