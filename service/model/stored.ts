import type { RentBuilding } from '../../src/records/building'
import type { companyFields, ownerFields, RentAgreement, RentContract, tenantFields } from '../../src/records/contract'
import type { RentNovationBill, RentOtherBill } from '../../src/records/otherBill'
import type { RentHousing } from '../../src/records/room'
import type { SettlementFeeLine } from '../../src/records/settlement'
import type { Stored } from '../kernel/store'
import type { Level } from './approvals'
import type { Bill } from './bills'
import type { PayeeAccount } from './payee'
import type { Stage } from './payments'
import type { Requests } from './requestTerms'

/** Opinions on a payment, besides its approval. */
type Opinions = { [Field in `${'dept' | 'leader'}Audit${'Memo' | 'Name' | 'Time'}`]?: string } & {
  deptAuditAmount?: number
  leaderAuditAmount?: number
}

/** A payment on a bill, see `payments.ts`. */
export interface Payment extends Stored, Opinions {
  billId: string
  /** id of the contract, loan or sheet of its bill */
  masterId: string
  /** 1 income, 2 expense */
  type: 1 | 2
  stage: Stage
  levels: Level[]
  /** the level at which it waits */
  level: number
  planAmount: number
  commission: number
  /** the amount on the account */
  payAmount: number
  deductionAmount: number
  deductionBillId: string
  /** true if it paid the whole open amount of its bill */
  closes: boolean
  sheetId?: string
  groupId?: string
  payDate?: string
  payMethod?: number | string
  picPaths?: string
  memo?: string
  createName?: string
  /** the day of the booking, and the account */
  cashDate?: string
  fkAccountId?: string
  fkProjectId?: string
  /** the day of a booking that its review has refused */
  bookedOn?: string
  /** the vouchers and the remark before the booking, which adds its own */
  registered?: Pick<Payment, 'picPaths' | 'memo'>
  payeeId?: string
  payeeAccount?: PayeeAccount
  /** person and rooms, if they differ from the bill's current ones */
  person?: Bill['person'] & { account?: PayeeAccount }
  rooms?: string[]
  /** on a sheet: the original amount, and the reason for a correction */
  gatheredAmount?: number
  adjustMemo?: string
}

/** Fields of records that need an approval. */
interface Approved {
  status: number
  levels?: Level[]
  fkProcessLevel?: number
  curAuditLevel?: number
  agreedAmount?: number
  createName?: string
}

/** A contract's bill, or its settlement. */
export interface ContractBill extends Stored, Approved {
  contractId: string
  /** one of `billTypes` */
  type: number
  billName: string
  billDate: string
  payDateCreate: string
  billMemo: string
  periodNum: number
  totalAmountAble: number
  totalAmountReal: number
  totalMemo?: string
  /** true if the whole bill was waived: set by `waiveBill`, reset by `adjustBill` */
  waived?: boolean
  /** the waived rest of a bill with payments, or of a reduced one: set by `waiveBill`, reset by `adjustBill` */
  restWaived?: number
  /** the waived parts, each with the bill's claim of that time */
  waivedOf?: { amount: number; claimed: number }[]
  /**
   * the claim before a payment was removed, if the contract no longer claims that much, so that the payment can be
   * entered again: set by `keepBillOpen`, reset by `waiveBill` and `clearReopenedAmounts`
   */
  reopened?: number
  reminded?: number
  picPaths?: string
  /** the former owner as payee, if it was under way when the owner changed */
  person?: Bill['person']
  /** for a late charge: the late bill, and the last day that it covers */
  lateBillId?: string
  lateTo?: string
  /** only on settlements */
  direction?: number
  feeItemList?: (SettlementFeeLine & { realAmount: number })[]
  /** whether the user waives what a settlement's lines leave open on other bills; an owner's property fees stay due */
  letOff?: boolean
  /**
   * the amounts that the settlement pays or waives of other bills, by their ids: set with each submission, and not
   * counted while it is withdrawn or rejected
   */
  covers?: Record<string, number>
  /** the day on which the settlement was submitted, which counts as the day of payment for what it covers */
  coveredOn?: string
  /** true if payments on drafts or to property companies didn't count; they did when older ones were submitted */
  theirsOnly?: boolean
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
}

/** Fields of a contract that the service computes for each answer. */
type WorkedOut =
  | 'billFormList'
  | 'statusDesc'
  | 'adviceTag'
  | 'renewalFault'
  | 'dueAgain'
  | 'doorsLeft'
  | 'moved'
  | 'letOn'
  | 'houseNames'
type Terms = Omit<RentAgreement & RentContract, keyof Stored | WorkedOut>
type Parties = ReturnType<typeof companyFields> & ReturnType<typeof ownerFields> & ReturnType<typeof tenantFields>

/** A lease or an owner contract. Code for both reads the counterpart by the field names in `sides`. */
export interface Contract extends Stored, Partial<Parties>, Terms {
  name: string
  status: number
  fkCompanyId: string
  fkDefEmpId: string
  lockDate?: string
  abortImg?: string
  /** id of the contract whose reminder mentions this one */
  remindedWith?: string
  /** the letting states of its rooms before it was entered */
  roomsBefore?: Record<string, number>
  /** what was agreed with its tenant: the letting states of rooms that are sublet, not renewed or vacated */
  roomsLeft?: Record<string, number | undefined>
  /** the former owners of rooms that became its owner's when it was locked */
  ownersBefore?: Record<string, string | undefined>
  /** when rooms were vacated before the end, and the former tenants */
  vacated?: Record<string, string>
  /** the day on which it was unlocked, by room, if it had begun by then: its tenants still live there */
  unlockedOn?: Record<string, string>
  /** the time at which its end was entered: until then everybody thought that it went on */
  abortTime?: string
  formerTenants?: string[]
  /** the former responsible members, the latest first */
  handedBy?: string[]
  was?: { until: string; fields: object }[]
}

/** A collective sheet of owners' bills. */
export interface Sheet extends Stored, Approved {
  name: string
  fkCompanyId: string
  /** one of `billTypes` */
  billType: number
  objPersonType?: number
  savedAt?: string
}

export interface Account extends Stored {
  name: string
  type: number
  status: number
  fkCompanyId: string
  fkCompanyName?: string
  accountBank?: string
  accountNum?: string
  logo?: string
  memo?: string
  /** opening balance */
  opening?: number
  /** the opening balance until the first comparison with the bank, if some of its money went to another team */
  carried?: number
}

/** A payment or income outside contracts, as its form describes it. */
export interface RequestedBill
  extends Stored, Approved, Partial<Omit<RentOtherBill & RentNovationBill, keyof (Stored & Approved) | RequiredField>> {
  /** 1 income, 2 expense */
  type: number
  fkCompanyId: string
  applyAmount: number
  otherAmount: number
  objPersonType: number
  objPersonId: string
  objPersonName: string
  /** set by `keepBillOpen` as on contracts' bills, but without effect here */
  reopened?: number
  /** on a claim: when the member spent the money */
  claimedAt?: string
  /** on a shareholder's part of a dividend: the id of that dividend */
  dividendId?: string
}
type RequiredField =
  'type' | 'fkCompanyId' | 'applyAmount' | 'otherAmount' | 'objPersonType' | 'objPersonId' | 'objPersonName'

/** A transfer between two accounts. */
export interface Transfer extends Stored {
  fkCompanyId: string
  fromFkAccountId: string
  toFkAccountId: string
  /** the amount sent, the bank's fee, and the amount received */
  transferAmount: number
  commit: number
  amount: number
  status: number
  type?: string
  financeTime: string
  /** the decision that submitted it */
  submitted?: string
  createName?: string
  memo?: string
  picPaths?: string
}

/** An account's balance at the bank at the end of a day. */
export interface Comparison extends Stored {
  fkCompanyId: string
  fkAccountId: string
  reconcileDate: string
  surplusBank: number
  status: number
  createName?: string
  picPaths?: string
}

export interface Building extends Stored, Omit<RentBuilding, keyof Stored> {}

/** An owner's room, or one for letting. */
export interface Room extends Stored, Omit<RentHousing, keyof Stored> {
  type: 1 | 2
  agreementStatus: number
  fkBuildingId: string
  fkCompanyId: string
  houseNo: string
  /** the day on which it was entered as vacant, and that of its deletion */
  vacantSince: string
  removedOn?: string
}

/** Kinds of records with declared fields. Other kinds accept any field. */
export interface Kinds extends Record<keyof Requests, RequestedBill> {
  Payment: Payment
  RentAgreementBill: ContractBill
  RentContractBill: ContractBill
  RentAgreement: Contract
  RentContract: Contract
  RentCollect: Sheet
  RentAccount: Account
  RentBuilding: Building
  RentHousing: Room
  RentTransfer: Transfer
  RentReconcile: Comparison
}
