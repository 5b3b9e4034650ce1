import type { Seen } from './decision'
import type { Amount } from '@/utils/money'
import type { AuditStep } from './auditStep'
import type { ContractBill } from './contract'

/** A lease's bill as its register of collections shows it. */
export interface LeaseBill extends ContractBill {
  houseNamesAgreement?: string
  fkTenantNameAgreement?: string
  fkCompanyIdAgreement?: string
  fkCompanyNameAgreement?: string
  createName?: string
  createTime?: string
  /** 1: a settlement in the tenant's favour may be used up on it */
  hasDeduction?: number
  deductionBillId?: string
  /** what is left of that settlement */
  deductionAmount?: number
}

/** Money that a tenant has paid on a bill, or a part of it that an earlier settlement has covered. */
export interface RentAgreementBillPay {
  id: string
  payDate: string
  /** what the tenant paid, what the channel kept of it, and what arrived */
  planAmount: Amount
  commission: Amount
  payAmount: Amount
  /** 1 a part of the bill, 2 all of it */
  payStatus: number | string
  payMethodDesc?: string
  img?: string
  memo?: string
  createName?: string
  createTime?: string
  auditList?: AuditStep[]
  /** anything but 0: covered by a settlement */
  dedBillTag: number
  /** 1: approved for good */
  finalAuditFlag: number
  /** 0: may be withdrawn */
  cancelTag: number
}

/** A collection by itself: whose it is, and what was last decided about it. */
export interface CollectionDetail extends RentAgreementBillPay, Seen {
  fkAgreementBillId: string
  fkTenantName?: string
  houseNames?: string
  fkCompanyId?: string
  deptAuditTime?: string
  deptAuditName?: string
  deptAuditAmount?: Amount
  deptAuditMemo?: string
}

/** whether a bill is paid by it as a whole */
export const collectedParts = [
  { name: '全部收款', value: '2' },
  { name: '部分收款', value: '1' },
]
export const collectionWays = [
  { name: '扫码', value: '0' },
  { name: '转账', value: '1' },
]
