import type { Amount } from '@/utils/money'

/** The states of a repair report, in the order in which it is handled. */
export const repairTabs = [
  { id: 1, name: '未处理' },
  { id: 2, name: '处理中' },
  { id: 0, name: '已处理' },
] as const
export const repairStates = { raised: 1, assigned: 2, done: 0 } as const

/** A kind of repair, from the team's own list. */
export interface RentWarrantyCategory {
  id: string
  name: string
}

/** A reported fault, or the staff's record of a repair. */
export interface RentRepairReport {
  id?: string
  fkHousingId?: string
  fkHousingName?: string
  fkCompanyId?: string
  fkCompanyName?: string
  /** one of `repairStates` */
  status?: number
  /** the person who reported it */
  name?: string
  phone?: string
  faultDescription?: string
  faultDescriptionUrl?: string | null
  createTime?: string
  maintenancePeople?: string
  maintenancePhone?: string
  maintenanceTime?: string | null
  /** pictures of the bill */
  maintenanceDetail?: string | null
  moneyTotal?: Amount
  /** only for records of the staff */
  type?: string
  warrantyCategoryName?: string
  rentWarrantyCategoryList?: (RentWarrantyCategory & { money?: Amount })[]
}
