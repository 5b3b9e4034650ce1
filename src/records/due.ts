import type { LeaseBill } from './collection'

/** What is to be received and to be paid up to a month's end, ready to be read. */
export interface DueSummary {
  amountShoundIn: string
  shoundInAllNum: number
  /** of these overdue */
  shoundInNotNum: number
  shoundInMemo: string
  amountShoundOut: string
  shoundOutAllNum: number
  shoundOutNotNum: number
  shoundOutMemo: string
}

/** A bill that is due, with whose it is. */
export interface DueBill extends LeaseBill {
  /** may not be collected with others */
  disabled?: boolean
  /** on owners' contracts: what a sheet names the bill by */
  fkContractBillPayId?: string
  fkContractId?: string
}

/** The dues of one period of a contract. */
export interface DuePeriod {
  id: string
  fkAgreementId?: string
  fkContractId?: string
  houseNames?: string
  tenantName?: string
  perionNum?: number
  billDate: string
  payDateCreate: string
  /** what is open of it */
  amount?: number
  createName?: string
  createTime?: string
  fkCompanyId?: string
  fkCompanyName?: string
  /** 1: due within seven days, overdue, the contract itself ends */
  statusOne?: number
  statusTwo?: number
  statusThree?: number
  itemList: DueBill[]
}

/** What has moved this month, and what is open. */
export interface DueTotals {
  totalYS?: number
  totalNot?: number
}
