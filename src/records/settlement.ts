import type { Seen } from './decision'
import type { AuditStep } from './auditStep'
import type { Amount } from '@/utils/money'
import type { LeaseBill } from './collection'

/** A line of a settlement: what the team gets or pays under one subject. */
export interface SettlementFeeLine {
  fkFeeItemId: string
  fkFeeItemName?: string
  /** 1 income, 2 expense */
  fkFeeItemType: number | string
  realAmount?: number
  /** what of it pays open bills of the contract */
  pays?: number
  memo?: string
}

/** A subject, with the amount that is settled under it. */
export interface SettlementLine {
  id: string
  name: string
  amount?: Amount
  /** all that is open under it on the contract's bills, or that was paid too much there */
  due?: number
}

/** What a settlement begins with: its usual lines, and what the contract's bills know. */
export interface SettlementBegun {
  inItem: SettlementLine[]
  outItem: SettlementLine[]
  /** subjects of the contract's bills under which it proposes nothing: what is settled there beyond `due` is new */
  others?: SettlementLine[]
  /** what of the deposit was never paid */
  missing?: number
  /** what else there is to know, to be read as it is */
  besides?: string
}

/** The bill that ends a contract of either side. */
export interface RentBillAbort extends LeaseBill, Seen {
  contractId?: string
  deposit?: number | string
  /** what was paid of it, and may go back */
  depositPaid?: number
  /** what its amount is called: 收入 or 支出 */
  fkFeeItemTypeDesc?: string
  feeItemList?: SettlementFeeLine[]
  /** what it pays of the contract's other bills, what of them is owed no longer, and what still is */
  paidDebts?: number
  letOffDebts?: number
  leftDebts?: number
  /** what is to be settled on the contract before this one or after it, to be read as it is */
  besides?: string
  /** what its lines left open is owed no longer */
  letOff?: boolean
  auditItemList?: AuditStep[]
  picPaths?: string
  videoPaths?: string
  /** where the money is to go: bank, holder and number */
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
}
