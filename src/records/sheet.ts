import type { Seen } from './decision'
import type { Amount } from '@/utils/money'

/** A sheet on which bills are gathered, so that they are approved and paid as one. */
export interface RentCollect {
  id: string
  name: string
  /** what is to be paid now, and the bills behind it */
  amount: number
  billNum: number
  /** paid so far */
  amountSend?: number
  /** 1: nothing is left to put forward */
  finalAuditFlag?: 0 | 1
  /** what its approval has come to */
  deptAuditAmount?: number
  deptAuditTime?: string
  deptAuditName?: string
  fkCompanyId?: string
  fkCompanyName?: string
  createName?: string
  createTime?: string
}

/** A bill on a sheet. */
export interface RentCollectBill extends Seen {
  id: string
  /** contractBillPay: from an owner's contract; any other text: from a lease */
  fromBillTable: string
  fromBillMasterId: string
  fromBillId: string
  objPersonName: string
  houseNames: string
  billName: string
  /** of the whole bill, and of what the sheet asks for */
  amountPlan: number
  amount: number
  /** the most that it could ask for */
  flowAmountEnable: number
  oldAmount?: Amount
  /** what somebody set in its place; 0 is an amount too */
  newAmount?: Amount
  newMemo?: string
  deptAuditAmount?: Amount
  deptAuditMemo?: string
  memo?: string
}

/** The contract behind a line, to look at. */
export const contractBillRoutes = ({ fromBillTable, fromBillMasterId }: RentCollectBill) =>
  [
    fromBillTable === 'contractBillPay' ? '/pagesB/delegateContarct/detail' : '/pagesB/rentContarct/detail',
    { id: fromBillMasterId, showOpt: 1 },
  ] as const
