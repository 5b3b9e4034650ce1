import type { RoomFloor } from '@/records/room'

/** The possible room numbers of a floor. */
export interface GridFloor {
  floor: number
  rooms: string[]
}

export const numbersUpTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1)

/** Room numbers made of floor and position: 301, 310, 1210. */
export const roomGrid = (floors: readonly number[], each: number): GridFloor[] =>
  floors.map((floor) => ({
    floor,
    rooms: numbersUpTo(each).map((place) => `${floor}${String(place).padStart(2, '0')}`),
  }))

/** The ticked rooms by floor, including floors without any. */
export const wantedRooms = (grid: readonly GridFloor[], ticked: ReadonlySet<string>): RoomFloor[] =>
  grid.map(({ floor, rooms }) => ({ layerNo: `${floor}楼`, houseNoList: rooms.filter((room) => ticked.has(room)) }))

export const countRooms = (floors: readonly RoomFloor[] = []) =>
  floors.reduce((count, { houseNoList }) => count + houseNoList.length, 0)

export const areTicked = <Number>(ticked: ReadonlySet<Number>, numbers: readonly Number[]) =>
  numbers.length > 0 && numbers.every((number) => ticked.has(number))

/** Ticks all numbers, or unticks them if all were ticked. */
export function toggledTicks<Number>(ticked: ReadonlySet<Number>, numbers: readonly Number[]): ReadonlySet<Number> {
  const next = new Set(ticked)
  const full = areTicked(ticked, numbers)
  for (const number of numbers) {
    if (full) next.delete(number)
    else next.add(number)
  }
  return next
}
