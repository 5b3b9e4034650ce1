/** A follow-up: a contact with a tenant or owner, to win or keep them or to collect money. */
export interface RentFollow {
  id?: string
  /** one of `followStyles` */
  followStyle: number
  followStyleDesc?: string
  followTime?: string
  weekName?: string
  /** 5 an owner, 6 a tenant */
  objPersonType?: number | string
  objPersonTypeDesc?: string
  objPersonId?: string
  objPersonName?: string
  housingIdList?: FollowedRoom[] | null
  /** the names of all rooms */
  followHousingName?: string
  content?: string
  /** pictures and videos, joined by commas */
  picPaths?: string
  videoPaths?: string
  createName?: string
  createTime?: string
  /** the open bills that the tenant was reminded of */
  billList?: DunnedBill[] | null
  /** 0 nothing paid, 1 a part, 2 all */
  payStatus?: number
  /** if it was about a single bill: that bill and its tenant */
  fkAgreementBillId?: string
  fkAgreementBillName?: string
  houseNamesAgreement?: string
  fkTenantNameAgreement?: string
  totalAmountAble?: number | string
  payDateCreate?: string
}
export interface FollowedRoom {
  housingId: string
  housingName?: string
}
export interface DunnedBill {
  fkAgreementBillId: string
  fkAgreementBillName: string
}

export const followStyles = { viewing: 1, dunning: 2, online: 3, offline: 4, oneBill: 5 } as const

/** Ways to keep in touch with a counterpart. */
export const followWays = [
  { id: followStyles.viewing, name: '带看跟进' },
  { id: followStyles.online, name: '线上沟通' },
  { id: followStyles.offline, name: '线下沟通' },
]

/** The follow-ups of one day. */
export interface FollowDay {
  followTimeString: string
  list: RentFollow[]
}

/** A follow-up or contract in the calendar. */
export interface FollowEntry {
  id: string
  /** as `followStyles`; 5 is a lease and 6 an owner's contract */
  type: number
  typeDesc?: string
  houseName?: string
  /** the person concerned */
  empName?: string
  content?: string
  createName?: string
  createTime?: string
  fkAgreementBillName?: string
}
export interface FollowCount {
  staticDateStr: string
  /** the day of the month */
  showDateStr?: string
  totalLook?: number
  totalFollow?: number
  totalPrompt?: number
  list?: FollowEntry[]
}
