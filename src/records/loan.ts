import type { Amount } from '@/utils/money'
import type { AuditStep } from './auditStep'
import type { DecisionRow } from './decision'
import type { LoanBillType, LoanTerms } from './loanPlan'

/** directions of a loan: taken or given */
export const loanTypes = [
  { name: '借入', value: '1' },
  { name: '借出', value: '2' },
] as const

export const loanStates = { draft: 1, locked: 2, settled: 3, ended: 4 } as const
export const loanStateNames = ['草稿', '锁定', '已结清', '已终止'] as const

/** Repayment methods; their codes count from 1. */
export const repayMethods = ['到期还本还息', '先息后本', '等额本息', '等额本金', '等额本息本金'] as const
export const methodName = (method: unknown) => repayMethods[Number(method) - 1] ?? '等额本息本金'

/** A loan that one of the team's companies has taken up or given. */
export interface RentLend extends LoanTerms {
  id?: string
  revision?: string
  /** the loan's number, for people */
  lendCode?: string
  fkCompanyId?: string
  fkCompanyName?: string
  objPersonType?: Amount
  objPersonId?: string
  objPersonName?: string
  objPersonAccountType?: number
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
  signDate?: string
  endDate?: string
  repayMethodName?: string
  callConfigType?: string
  callConfigValDay?: Amount
  callConfigValHour?: Amount
  attachImg?: string
  attachFile?: string
  attachName?: string
  memo?: string
  status?: Amount
  statusDesc?: string
  /** the reason for its end */
  statusRemark?: string
  /** total, settled and open amounts: principal and interest together, then each alone */
  totalAmount?: number
  totalAmountOk?: number
  totalAmountUn?: number
  planAmountOk?: number
  planAmountUn?: number
  interest?: number
  interestOk?: number
  interestUn?: number
  /** principal paid out and not repaid yet */
  principalOwed?: number
  lendBillItemList?: RentLendBill[]
}

export interface RentLendBill {
  revision?: string
  id: string
  /** 6: early repayment to the team */
  type: LoanBillType | 6
  typeDesc?: string
  curMonthVal?: number
  billName: string
  planAmount: number
  interest: number
  amountAble: number
  amountReal: number
  /** submitted or received: principal, interest, penalty, total */
  planAmountSubmit?: number
  interestSubmit?: number
  damagesSubmit?: number
  amountSubmit?: number
  /** what was submitted, if that was refused and can be corrected */
  refused?: { interest: number; amountReal: number }
  billDate?: string
  payDateCreate?: string
  billMemo?: string
  /** the user's own remark */
  billActive?: string
  /** 0 nothing raised, 1 a part, 2 all of it */
  payStatus?: Amount
  /** 1 open, 2 waits for approval, 3 agreed, 4 returned */
  status?: Amount
  statusDesc?: string
  /** true if the user may withdraw the submission */
  recallable?: boolean
  /** 1: the user can act on it */
  showBtnFlag?: Amount
  /** 1: its payment has been reviewed */
  financeStatus?: Amount
  financeStatusDesc?: string
  /** collected, and still to be collected */
  totalAmountPay?: number
  /** the part, or submitted part, that has not been booked yet */
  amountNotBooked?: number
  totalAmountPayUn?: number
  repayMethod?: Amount
  /** open principal, on which an early repayment is based */
  surplusAmount?: number
  upSurplusAmount?: number
  lendCode?: string
  begDate?: string
  fkCompanyId?: string
  fkCompanyName?: string
  fkFeeItemName?: string
  objPersonId?: string
  objPersonName?: string
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
  auditList?: AuditStep[]
  fkAccountName?: string
  picPaths?: string
  memo?: string
}

/** A payment received on a loan's bill. */
export interface RentLendBillPay extends DecisionRow {
  id: string
  fkLendBillId?: string
  /** the number and name of its bill */
  curMonthVal?: number
  billName: string
  /** `returned`: refused, and waits for its correction */
  stage: string
  payDate: string
  /** 1 a part of the bill, 2 all of it */
  payStatus?: Amount
  /** the amount paid, the channel's fee, and the amount received, with its principal and interest */
  planAmount: Amount
  commission: Amount
  payAmount: number
  payAmountPlan?: Amount
  payAmountInterest?: Amount
  img?: string
  memo?: string
  /** 1: received */
  auditStatus?: Amount
  /** true if the user may withdraw it */
  recallable?: boolean
  deptAuditTime?: string
  deptAuditName?: string
  deptAuditAmount?: number
  deptAuditMemo?: string
  fkTenantName?: string
  houseNames?: string
}

/** A payment on a loan's bill, booked or still to be booked. */
export interface RentLendFlow extends DecisionRow {
  id: string
  /** 1 income, 2 expense */
  type: number
  /** the kind of its bill */
  typeDesc?: string
  fkCompanyId: string
  fkCompanyName?: string
  fkFeeItemName?: string
  objPersonName?: string
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
  amount: number
  flowTime?: string
  createName?: string
  leaderAuditMemo?: string
  /** the bill, and the collection on it */
  fromBillId?: string
  fromBillIPayId?: string
  fkAccountName?: string
  picPaths?: string
  memo?: string
}

/** The form of an early repayment. */
export interface EarlyRepayment {
  fkLendBillId: string
  surplusAmount?: number
  repayMethod?: Amount
  /** "1" all that is owed, "2" a part */
  repayType: string
  repayAmount: Amount
  /** number of instalments for the remaining principal */
  surplusMonth: Amount
  repayInterest: Amount
  repayDamages: Amount
  repayDate: string
  billActive: string
}
