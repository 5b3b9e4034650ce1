import type { Position } from './place'

const { PI, sin, cos, sqrt, abs } = Math

// the ellipsoid of the grid
const radius = 6_378_245
const flatness = 0.006693421622965943

const wave = (x: number, length: number, height: number) => height * sin((x * PI) / length)
const ripple = (x: number) => (2 / 3) * (wave(x, 1 / 6, 20) + wave(x, 1 / 2, 20))

/**
 * Converts a satellite position (WGS-84) to GCJ-02, the grid of maps in China, which is up to 700 m off. The offset is
 * a fixed function of the position; outside the country there is none.
 */
export function toChinaGrid({ lat, lng }: Position): Position {
  if (lng < 72.004 || lng > 137.8347 || lat < 0.8293 || lat > 55.8271) return { lat, lng }
  const x = lng - 105
  const y = lat - 35
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * sqrt(abs(x)) +
    ripple(x) +
    (2 / 3) * (wave(y, 1, 20) + wave(y, 3, 40) + wave(y, 12, 160) + wave(y, 30, 320))
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * sqrt(abs(x)) +
    ripple(x) +
    (2 / 3) * (wave(x, 1, 20) + wave(x, 3, 40) + wave(x, 12, 150) + wave(x, 30, 300))
  const angle = (lat * PI) / 180
  const bend = 1 - flatness * sin(angle) ** 2
  return {
    lat: lat + (north * 180) / (((radius * (1 - flatness)) / bend ** 1.5) * PI),
    lng: lng + (east * 180) / ((radius / sqrt(bend)) * cos(angle) * PI),
  }
}
