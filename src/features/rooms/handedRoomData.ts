import type { RentHousing } from '@/records/room'

/** Data that the forms of rooms hand to their helper pages. Empty after a reload. */
export const handedRoomData: {
  /** the ticked room numbers of a batch */
  selectLayerList: string[]
  /** the record that both steps of a new room edit */
  submitHouseData?: RentHousing
} = { selectLayerList: [] }
