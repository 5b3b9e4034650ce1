import type { LeaseBill } from './collection'

/** Amounts to receive and to pay up to a month's end, formatted for display. */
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

/** A bill that is due, with its counterpart. */
export interface DueBill extends LeaseBill {
  /** true if it can't be collected together with others */
  disabled?: boolean
  /** on owner contracts: the id by which a sheet names the bill */
  fkContractBillPayId?: string
  fkContractId?: string
}

/** The bills of one period of a contract. */
export interface DuePeriod {
  id: string
  fkAgreementId?: string
  fkContractId?: string
  houseNames?: string
  tenantName?: string
  perionNum?: number
  billDate: string
  payDateCreate: string
  /** the open amount */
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

/** The amount paid this month, and the open amount. */
export interface DueTotals {
  totalYS?: number
  totalNot?: number
}
