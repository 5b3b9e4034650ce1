import type { DecisionRow } from './decision'
import type { Amount } from '@/utils/money'
import type { AuditStep } from './auditStep'

/** 1 income, 2 payment request */
export type OtherBillType = 1 | 2

/** A payee's account: 1 银行卡, 2 支付宝, 3 微信, 4 其他. */
export interface PayeeAccount {
  objPersonAccountType?: number
  /** the bank */
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
}

/** Common fields of bills outside contracts and decoration bills. A form has some of them for each line. */
export interface BillLine extends PayeeAccount {
  fkHousingId?: string
  fkHousingName?: string
  objPersonId?: string
  objPersonName?: string
  objPersonType?: number | string
  fkFeeItemId?: string
  fkFeeItemName?: string
  fkFeeItemIdOne?: string
  fkFeeItemNameOne?: string
  fkFeeItemIdTwo?: string
  fkFeeItemNameTwo?: string
  fkFeeItemType?: number
  applyAmount?: Amount
  picPaths?: string | null
}

/** A subject of decoration work, with what it costs. */
export interface DecorationLine extends BillLine {
  billActive?: string
  billDate?: string
}

/** Fields of all bills that users enter in a form. */
export interface StoredBill extends BillLine {
  id: string
  revision?: string
  /** 1 draft, 2 pending or not all paid, 3 agreed and not received, 4 rejected, 5 paid, 6 received */
  status: number
  /** 1: the user can't withdraw it, or no longer, since some of its money has moved */
  cancelTag: 0 | 1
  /** somebody else has submitted it, so that the user can't change or delete it */
  ofOthers?: boolean
  billDate: string
  fkCompanyId: string
  fkCompanyName: string
  fkProcessLevel?: number
  curAuditLevel?: number
  createName: string
  createTime: string
  auditList?: AuditStep[]
}

/** Money that a company is to receive or to pay without a contract behind it. */
export interface RentOtherBill extends StoredBill {
  type: OtherBillType
  /** a fee that the channel keeps, and what is left */
  otherAmount?: Amount
  realAmount?: Amount
  inOutDate?: string
  billMemo?: string
  /** paid or audited, and still open */
  sendAmountOk: number
  sendAmountEnable: number
  /** on a claim: when the member spent the money; on a shareholder's part of a dividend: the id of that dividend */
  claimedAt?: string
  dividendId?: string
}

/** Whether a bill keeps its state when it is saved as a draft: one that is agreed to in part, a claim or a dividend. */
export const keepsState = ({ sendAmountOk, claimedAt, dividendId }: RentOtherBill) =>
  Boolean(Number(sendAmountOk) || claimedAt || dividendId)

/** A decoration bill. */
export interface RentNovationBill extends StoredBill {
  novationDate: string
  fkProjectId?: string
  fkProjectName?: string
  billActive?: string
  /** audited, and still open */
  flowAmountOk: number
  flowAmountEnable: number
}

/** Money that moves, or is to move, on such a bill. */
export interface RentOtherFlow extends PayeeAccount, DecisionRow {
  id: string
  type: OtherBillType
  fromBillId: string
  houseNames: string
  objPersonName: string
  amount: number
  fkFeeItemName: string
  fkCompanyId: string
  fkCompanyName: string
  flowTime: string
  fkAccountName?: string
  picPaths?: string
  memo?: string
  createName: string
  createTime: string
}

/** The same money as level queues know it. */
export interface BillPay {
  id: string
  type: OtherBillType
  payAmount: number
  payDate: string
  fkHousingName: string
  objPersonName: string
  fkFeeItemName: string
  fkCompanyId: string
  fkCompanyName: string
  createName: string
  fkOtherBillId?: string
  fkNovationBillId?: string
}
