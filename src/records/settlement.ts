import type { AuditStep } from './auditStep'
import type { LeaseBill } from './collection'

/** A line of a settlement: what the team gets or pays under one subject. */
export interface SettlementFeeLine {
  fkFeeItemId: string
  fkFeeItemName?: string
  /** 1 income, 2 expense */
  fkFeeItemType: number | string
  realAmount?: number
  memo?: string
}

/** The bill that ends a contract of either side. */
export interface RentBillAbort extends LeaseBill {
  deposit?: number | string
  /** what was paid of it, and may go back */
  depositPaid?: number
  /** what its amount is called: 收入 or 支出 */
  fkFeeItemTypeDesc?: string
  feeItemList?: SettlementFeeLine[]
  auditItemList?: AuditStep[]
  picPaths?: string
  videoPaths?: string
  /** where the money is to go: bank, holder and number */
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
}
