import type { DecisionRow } from './decision'
import type { AuditStep } from './auditStep'

/** A room's share of a flow, by subject. */
interface FlowRoom {
  fkHousingName: string
  amount: number
  flowHousingItemFormList?: { fkFeeItemId: string; fkFeeItemName: string; amount: number }[]
}

/** The collection or payment behind a flow, with its approvals. */
export interface FlowPayment {
  payDate?: string
  payAmount?: number
  /** the channel's fee */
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

/** A payment on a contract's bill, from its registration on. */
export interface RentFlow extends DecisionRow {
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
  billName?: string
  memo?: string
  amount: number
  /** the part that an earlier settlement pays, which moves no money */
  deductionAmount?: number
  flowHousingList?: FlowRoom[]
  /** 1: has the approval history of its bill */
  billType?: number
  agreementBillAuditList?: AuditStep[]
  /** 1 a collection from a tenant, 2 a payment to an owner */
  fromType?: 1 | 2
  agreementBillPayItem?: FlowPayment
  contractBillPayItem?: FlowPayment
  fkCompanyId?: string
  fkCompanyName?: string
  fkAccountId?: string
  fkAccountName?: string
  fkProjectId?: string
  fkProjectName?: string
  picPaths?: string
}
