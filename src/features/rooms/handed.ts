import type { RentHousing } from '@/records/room'

/** What the forms of rooms hand to the pages that help them. It is gone after a reload. */
export const handed: {
  /** the numbers that were ticked for a batch */
  selectLayerList: string[]
  /** the record that both steps of a new room fill in */
  submitHouseData?: RentHousing
} = { selectLayerList: [] }
