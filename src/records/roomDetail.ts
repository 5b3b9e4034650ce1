import type { Amount } from '@/utils/money'
import type { PredetermineHome } from './reservation'
import type { RentHousing } from './room'

/** The counterpart of a room's contract, with its terms. */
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
  /** a warning about keys, cards and codes that stay valid after everybody has moved out */
  doorsLeft?: string
  /** whether nobody has it until its next lease begins, so that it can be let before */
  isBookedAhead?: boolean
}
