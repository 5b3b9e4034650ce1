import type { DecisionRow } from './decision'
import type { Amount } from '@/utils/money'

/** A collective sheet: several bills that are approved and paid as one. */
export interface RentCollect {
  id: string
  name: string
  /** the amount to be paid now, and the number of bills */
  amount: number
  billNum: number
  /** paid so far */
  amountSend?: number
  /** 1: all bills have been submitted */
  finalAuditFlag?: 0 | 1
  /** the approved amount */
  deptAuditAmount?: number
  deptAuditTime?: string
  deptAuditName?: string
  fkCompanyId?: string
  fkCompanyName?: string
  createName?: string
  createTime?: string
}

/** A bill on a sheet. */
export interface RentCollectBill extends DecisionRow {
  id: string
  /** contractBillPay: from an owner's contract; any other text: from a lease */
  fromBillTable: string
  fromBillMasterId: string
  fromBillId: string
  objPersonName: string
  houseNames: string
  billName: string
  /** the bill's whole amount, and the amount on the sheet */
  amountPlan: number
  amount: number
  /** the largest amount that the sheet may pay */
  flowAmountEnable: number
  oldAmount?: Amount
  /** the corrected amount; 0 counts as an amount */
  newAmount?: Amount
  newMemo?: string
  deptAuditAmount?: Amount
  deptAuditMemo?: string
  memo?: string
}

/** The page of the contract behind a line. */
export const contractPage = ({ fromBillTable, fromBillMasterId }: RentCollectBill) =>
  [
    fromBillTable === 'contractBillPay' ? '/pagesB/delegateContarct/detail' : '/pagesB/rentContarct/detail',
    { id: fromBillMasterId, showOpt: 1 },
  ] as const
