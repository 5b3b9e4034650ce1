import type { RentHousing } from './room'

/** The ways to group rooms on a board. */
export const roomGroupings = [
  { id: 20, name: '按楼盘' },
  { id: 10, name: '按楼层' },
] as const

/** A room on a board. */
export interface BoardRoom extends RentHousing {
  id: string
  /** last day of the current lease */
  leaseEndDate?: string
  /** number of open repair reports */
  repairNum?: number
}

/** A building or floor on the board, with its first few rooms. */
export interface RoomGroup {
  buildId: string
  buildUnitNameLayerNo?: string
  size?: number
  recordCount: number
  listLayerHouse?: BoardRoom[]
}

export interface StatusCount {
  agreementStatus: number
  agreementStatusDesc: string
  numVal: number
}
