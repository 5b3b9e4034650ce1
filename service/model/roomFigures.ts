import { sum } from '../../src/utils/money'
import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/** Which rooms a figure counts, by the `staticType` of the list behind it. Sublet and ending ones seek a tenant too. */
const statuses: Record<string, number[]> = { 10: [0, 3, 4], 20: [2], 30: [0, 1, 2, 3, 4], 40: [1] }

/** The rooms for letting that a figure is made of. */
export const roomsBehind = (w: Records, staticType: number): Doc[] =>
  w
    .by('RentHousing', 'type', 2)
    .filter((room) => inUse(room) && statuses[staticType]!.includes(Number(room.agreementStatus ?? 0)))

export const area = (rooms: Doc[]) => sum(rooms.map((room) => room.houseSize))
