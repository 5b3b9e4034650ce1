import type { Amount } from '@/utils/money'
import type { RentCompany } from './company'

/** The states of a reservation, in the order of the tabs. */
export const reservationStateNames = [
  { id: 2, name: '预定中', tone: 'orange' },
  { id: 1, name: '已取消', tone: 'red' },
  { id: 3, name: '已签约', tone: 'green' },
] as const
/** An open reservation whose signing date has passed. */
export const overdueSigning = { name: '已过签约日期', tone: 'red' } as const
export const reservationStates = { cancelled: 1, open: 2, signed: 3 } as const

export const payCycles = ['押一付三', '押二付三', '押二付六', '半年付', '年付']

/** A reservation of rooms for a client who has paid earnest money. */
export interface PredetermineHome {
  id: string
  revision?: string
  /** the rooms' ids, joined by commas and as a list */
  homeId?: string
  housingIds?: string[]
  homeName?: string
  showHouseName?: string
  houseSize?: string
  showHouseSize?: string
  predetermineName?: string
  phone?: string
  /** 身份证 or 营业执照 */
  ccName?: string
  ccCode?: string
  collectionCycle?: string | null
  moonRent?: Amount
  /** earnest money */
  deposit?: Amount
  collectionMoney?: Amount
  collectionTime?: string
  /** the latest day for signing the lease */
  lastSettleInTime?: string
  memo?: string

  /** the earnest money returned to a client who did not come, and the date */
  refund?: number
  refundDate?: string

  /** one of `reservationStates` */
  status?: number
  /** 0: may be cancelled; after the last day the client is in default */
  cancelTag?: number
  /** 0: may become a lease */
  canCheckInTag?: number
  createName?: string
  createTime?: string
  company?: RentCompany | null
  fkTenantId?: string
  fkTenantName?: string
  dataList?: { houseId: string; houseName: string; houseSize?: Amount }[]
}
