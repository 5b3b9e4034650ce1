import type { Amount } from '@/utils/money'
import type { PredetermineHome } from './reservation'
import type { RentHousing } from './room'

/** The other side of a room's contract, with its terms. */
export interface RoomParty {
  id: string
  name?: string
  phone?: string
  /** of the identity card or business licence */
  code?: string
  payType?: string
  /** the deposit */
  dosAmount?: Amount
  /** the rent */
  amount?: Amount
  startTime?: string
  endTime?: string
}

export interface RoomDetail extends RentHousing {
  id: string
  owner?: RoomParty | null
  /** of an owner's room: the company that rents it */
  tenant?: RoomParty | null
  predetermine?: PredetermineHome | null
  /** what will still open its doors when everybody has left */
  doorsLeft?: string
}
