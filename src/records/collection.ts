import { billTypes } from './billPlan'
import type { DecisionRow } from './decision'
import { minus, round, type Amount } from '@/utils/money'
import type { AuditStep } from './auditStep'
import type { ContractBill } from './contract'

/** A lease's bill as the page for registering payments shows it. */
export interface LeaseBill extends ContractBill {
  houseNamesAgreement?: string
  fkTenantNameAgreement?: string
  fkCompanyIdAgreement?: string
  fkCompanyNameAgreement?: string
  createName?: string
  createTime?: string
  /** the day on which its contract was entered; a correction of the contract creates the bill anew */
  enteredOn?: string
  /** 1: a settlement in the tenant's favour may be used up on it */
  hasDeduction?: number
  deductionBillId?: string
  /** the unused amount of that settlement */
  deductionAmount?: number
  /** a warning: that amount may have left the account */
  deductionNews?: string
  auditItemList?: AuditStep[]
}

/**
 * Whether a bill is a deposit that was due before its lease was entered. Its money has come long ago, on about the
 * planned day, while older rents are arrears.
 */
export const isFormerDeposit = ({ type, payDateCreate, enteredOn = '' }: LeaseBill) =>
  Number(type) === billTypes.deposit && payDateCreate < enteredOn

/** A tenant's payment on a bill, or a part of the bill that an earlier settlement has covered. */
export interface RentAgreementBillPay {
  id: string
  payDate: string
  /** the amount paid, the channel's fee, and the amount received */
  planAmount: Amount
  commission: Amount
  payAmount: Amount
  /** the part that an earlier settlement pays, and that settlement */
  deductionAmount?: Amount
  deductionBillId?: string
  /** a warning: what that settlement returns may have left the account */
  deductionNews?: string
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

export const arrivingAmount = ({ planAmount, commission }: Pick<RentAgreementBillPay, 'planAmount' | 'commission'>) =>
  round(minus(planAmount, commission))

/** A single collection, with its tenant and the latest decision on it. */
export interface CollectionDetail extends RentAgreementBillPay, DecisionRow {
  fkAgreementBillId: string
  billName: string
  /** `returned`: refused, and waits for its correction */
  stage: string
  fkTenantName?: string
  houseNames?: string
  fkCompanyId?: string
  /** once it is booked: the day, and the account */
  cashDate?: string
  fkAccountName?: string
  deptAuditTime?: string
  deptAuditName?: string
  deptAuditAmount?: Amount
  deptAuditMemo?: string
}

/** choices for whether a collection pays the whole bill */
export const wholeOrPart = [
  { name: '全部收款', value: '2' },
  { name: '部分收款', value: '1' },
]
export const collectionWays = [
  { name: '扫码', value: '0' },
  { name: '转账', value: '1' },
]
