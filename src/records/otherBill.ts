import type { AuditStep } from './auditStep'

/** 1 income, 2 payment request */
export type OtherBillType = 1 | 2

/** Money that a company is to receive or to pay without a contract behind it. */
export interface RentOtherBill {
  id: string
  type: OtherBillType
  /** 1 draft, 2 pending, 3 agreed, 4 rejected; lists also know 5 and 6, paid */
  status: number
  /** 1: some of its money has moved, so that it can no longer be withdrawn */
  cancelTag: 0 | 1
  billDate: string
  fkCompanyId: string
  fkCompanyName: string
  fkHousingId?: string
  fkHousingName?: string
  objPersonId: string
  objPersonName: string
  objPersonType: number
  fkFeeItemId: string
  fkFeeItemName: string
  applyAmount: number
  /** a fee that the channel keeps, and what is left */
  otherAmount?: number
  realAmount?: number
  billMemo?: string
  picPaths?: string
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
  /** paid or audited, and still open */
  sendAmountOk: number
  sendAmountEnable: number
  fkProcessLevel?: number
  curAuditLevel?: number
  createName: string
  createTime: string
  auditList?: AuditStep[]
}

/** Money that moves, or is to move, on such a bill. */
export interface RentOtherFlow {
  id: string
  type: OtherBillType
  houseNames: string
  objPersonName: string
  amount: number
  fkFeeItemName: string
  fkCompanyId: string
  flowTime: string
  createName: string
}
