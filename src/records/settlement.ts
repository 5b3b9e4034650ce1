import type { DecisionRow } from './decision'
import type { AuditStep } from './auditStep'
import type { Amount } from '@/utils/money'
import type { LeaseBill } from './collection'

/** A line of a settlement: income or expense under one subject. */
export interface SettlementFeeLine {
  fkFeeItemId: string
  fkFeeItemName?: string
  /** 1 income, 2 expense */
  fkFeeItemType: number | string
  realAmount?: number
  /** the amount before a payment that the line returns was withdrawn or deleted */
  lowered?: number
  /** the part that pays open bills of the contract */
  pays?: number
  memo?: string
}

/** A subject in the form of a settlement, with its amount. */
export interface SettlementLine {
  id: string
  name: string
  amount?: Amount
  /** the open amount of the contract's bills under this subject, or the amount overpaid there */
  due?: number
}

/** The presets of a new settlement: its usual lines, and figures of the contract's bills. */
export interface SettlementPresets {
  inItem: SettlementLine[]
  outItem: SettlementLine[]
  /** other subjects of the contract's bills, without a preset amount; an amount beyond `due` is a new charge */
  others?: SettlementLine[]
  /** the unpaid part of the deposit */
  missing?: number
  /** a further note for the user, as text */
  besides?: string
}

/** The bill that ends a contract of either side. */
export interface RentBillAbort extends LeaseBill, DecisionRow {
  contractId?: string
  deposit?: number | string
  /** the paid part of the deposit, which may be returned */
  depositPaid?: number
  /** the name of its direction: 收入 or 支出 */
  fkFeeItemTypeDesc?: string
  feeItemList?: SettlementFeeLine[]
  /** the amounts of the contract's other bills that it pays, waives and leaves open */
  paidDebts?: number
  letOffDebts?: number
  leftDebts?: number
  /** a note on the settlement of the previous or next contract, as text */
  besides?: string
  /** the reason why it can't be paid yet */
  barred?: string
  /** true if the amount that its lines leave open is waived */
  letOff?: boolean
  auditItemList?: AuditStep[]
  picPaths?: string
  videoPaths?: string
  /** the payee's bank, account holder and account number */
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
}
