import type { RentHousing } from './room'

/** How a board puts rooms together. */
export const groupings = [
  { id: 20, name: '按楼盘' },
  { id: 10, name: '按楼层' },
] as const

/** A room on a board. */
export interface BoardRoom extends RentHousing {
  id: string
  /** of the lease that runs */
  leaseEndDate?: string
  /** faults that nobody has repaired yet */
  repairNum?: number
}

/** The rooms of a building or a floor, with the first few of them. */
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
