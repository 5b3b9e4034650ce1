import type { Amount } from '@/utils/money'
import type { AuditStep } from './auditStep'
import type { LoanBillType, LoanTerms } from './loanPlan'

/** whose money it is */
export const loanTypes = [
  { name: '借入', value: '1' },
  { name: '借出', value: '2' },
] as const

export const loanStates = { draft: 1, locked: 2, settled: 3, ended: 4 } as const
export const loanStateNames = ['草稿', '锁定', '已结清', '已终止'] as const

/** How a loan is paid back; the codes count from 1. */
export const repayMethods = ['到期还本还息', '先息后本', '等额本息', '等额本金', '等额本息本金'] as const
export const methodName = (method: unknown) => repayMethods[Number(method) - 1] ?? '等额本息本金'

/** A loan that one of the team's companies has taken up or given. */
export interface RentLend extends LoanTerms {
  id?: string
  revision?: string
  /** the code by which people speak of it */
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
  /** why it was ended */
  statusRemark?: string
  /** due in all, of it settled, and open: principal and interest, then each alone */
  totalAmount?: number
  totalAmountOk?: number
  totalAmountUn?: number
  planAmountOk?: number
  planAmountUn?: number
  interest?: number
  interestOk?: number
  interestUn?: number
  /** what has been paid out and not back */
  principalOwed?: number
  lendBillItemList?: RentLendBill[]
}

export interface RentLendBill {
  revision?: string
  id: string
  /** 6: paid to the team before time */
  type: LoanBillType | 6
  typeDesc?: string
  curMonthVal?: number
  billName: string
  planAmount: number
  interest: number
  amountAble: number
  amountReal: number
  /** what was put forward or has arrived: principal, interest, penalty, all of it */
  planAmountSubmit?: number
  interestSubmit?: number
  damagesSubmit?: number
  amountSubmit?: number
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
  /** whether the user may take back what was handed in */
  recallable?: boolean
  /** 1: something can be done with it */
  showBtnFlag?: Amount
  /** 1: somebody has checked that its money moved */
  financeStatus?: Amount
  financeStatusDesc?: string
  /** collected, and still to be collected */
  totalAmountPay?: number
  /** what of it, or of what was put forward, has not moved yet */
  amountNotBooked?: number
  totalAmountPayUn?: number
  repayMethod?: Amount
  /** principal that is still owed, and from which an early repayment starts */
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

/** Money that has come in on a bill. */
export interface RentLendBillPay {
  id: string
  fkLendBillId?: string
  payDate: string
  /** 1 a part of the bill, 2 all of it */
  payStatus?: Amount
  /** what was paid, what the channel kept of it, and what arrived: principal and interest */
  planAmount: Amount
  commission: Amount
  payAmount: number
  payAmountPlan?: Amount
  payAmountInterest?: Amount
  img?: string
  memo?: string
  /** 1: it has arrived */
  auditStatus?: Amount
  /** whether the user may take it back */
  recallable?: boolean
  deptAuditTime?: string
  deptAuditName?: string
  deptAuditAmount?: number
  deptAuditMemo?: string
  fkTenantName?: string
  houseNames?: string
}

/** Money that moves, or is to move, on a loan's bill. */
export interface RentLendFlow {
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

/** An early repayment, as it is asked for. */
export interface EarlyRepayment {
  fkLendBillId: string
  surplusAmount?: number
  repayMethod?: Amount
  /** "1" all that is owed, "2" a part */
  repayType: string
  repayAmount: Amount
  /** the instalments over which the rest is spread */
  surplusMonth: Amount
  repayInterest: Amount
  repayDamages: Amount
  repayDate: string
  billActive: string
}
