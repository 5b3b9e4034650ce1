import type { Amount } from '@/utils/money'
import type { RentCompany } from './company'

/** What has become of a reservation, in the order of the tabs. */
export const reservationStates = [
  { id: 2, name: '预定中', tone: 'orange' },
  { id: 1, name: '已取消', tone: 'red' },
  { id: 3, name: '已签约', tone: 'green' },
] as const
/** Still kept for somebody who should have signed by now. */
export const overdue = { name: '已过签约日期', tone: 'red' } as const
export const reservationState = { cancelled: 1, open: 2, signed: 3 } as const

export const payCycles = ['押一付三', '押二付三', '押二付六', '半年付', '年付']

/** Rooms that are kept for somebody who has paid earnest money. */
export interface PredetermineHome {
  id: string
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
  /** by then the lease must be signed */
  lastSettleInTime?: string
  memo?: string

  /** what of the earnest money went back to a client who did not come, and when */
  refund?: number
  refundDate?: string

  /** one of `reservationStates` */
  status?: number
  /** 0: may be cancelled; once the last day is past the client is in default */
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
