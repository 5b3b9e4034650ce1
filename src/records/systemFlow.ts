import type { Seen } from './decision'
import type { AuditStep } from './auditStep'

/** What one room has of a flow, and for which subjects. */
interface FlowRoom {
  fkHousingName: string
  amount: number
  flowHousingItemFormList?: { fkFeeItemId: string; fkFeeItemName: string; amount: number }[]
}

/** The collection or payment that made a flow, with who approved it. */
export interface PayItem {
  payDate?: string
  payAmount?: number
  /** what the channel kept */
  commission?: number
  img?: string
  memo?: string
  deptAuditName?: string
  deptAuditTime?: string
  deptAuditAmount?: number
  deptAuditMemo?: string
  leaderAuditName?: string
  leaderAuditTime?: string
  leaderAuditAmount?: number
  leaderAuditMemo?: string
}

/** Money on a contract's bill, from the moment it is registered. */
export interface RentFlow extends Seen {
  id: string
  /** 1 received, 2 paid */
  type: 1 | 2 | '1'
  typeDesc?: string
  flowTime?: string
  objPersonName?: string
  objPersonAccountName?: string
  objPersonBankName?: string
  objPersonBankNo?: string
  houseNames?: string
  memo?: string
  amount: number
  flowHousingList?: FlowRoom[]
  /** 1: with the course of its bill's approval */
  billType?: number
  agreementBillAuditList?: AuditStep[]
  /** 1 a collection from a tenant, 2 a payment to an owner */
  fromType?: 1 | 2
  agreementBillPayItem?: PayItem
  contractBillPayItem?: PayItem
  fkCompanyId?: string
  fkCompanyName?: string
  fkAccountId?: string
  fkAccountName?: string
  fkProjectId?: string
  fkProjectName?: string
  picPaths?: string
}
