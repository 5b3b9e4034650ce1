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

/** What was said of a payment beside its approval. */
type Opinions = { [Field in `${'dept' | 'leader'}Audit${'Memo' | 'Name' | 'Time'}`]?: string } & {
  deptAuditAmount?: number
  leaderAuditAmount?: number
}

/** Money on a bill: see `payments.ts`. */
export interface Payment extends Stored, Opinions {
  billId: string
  /** the contract, loan or sheet that its bill comes from */
  masterId: string
  /** 1 comes in, 2 goes out */
  type: 1 | 2
  stage: Stage
  levels: Level[]
  /** the level that it waits at */
  level: number
  planAmount: number
  commission: number
  /** what reaches the account */
  payAmount: number
  deductionAmount: number
  deductionBillId: string
  /** nothing was open on its bill after it */
  closes: boolean
  sheetId?: string
  groupId?: string
  payDate?: string
  payMethod?: number | string
  picPaths?: string
  memo?: string
  createName?: string
  /** the day on which the money has moved, and the account */
  cashDate?: string
  fkAccountId?: string
  fkProjectId?: string
  payeeId?: string
  payeeName?: string
  payeeAccount?: PayeeAccount
  /** where they are others than its bill names by now */
  person?: Bill['person'] & { account?: PayeeAccount }
  rooms?: string[]
  /** on a sheet: what it was gathered with, and why somebody set another amount */
  gatheredAmount?: number
  adjustMemo?: string
}

/** What is handed in for approval. */
interface Approved {
  status: number
  levels?: Level[]
  fkProcessLevel?: number
  curAuditLevel?: number
  agreedAmount?: number
  createName?: string
}

/** A bill of a contract, its settlement among them. */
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
  waived?: boolean
  restWaived?: number
  /** the parts of that, each with what the bill claimed then */
  waivedOf?: { amount: number; claimed: number }[]
  reopened?: number
  reminded?: number
  picPaths?: string
  /** who gets it, where it was under way when an owner sold */
  person?: Bill['person']
  /** the bill that it is a charge for, and until when */
  lateBillId?: string
  lateTo?: string
  /** of a settlement */
  direction?: number
  feeItemList?: (SettlementFeeLine & { realAmount: number })[]
  letOff?: boolean
  covers?: Record<string, number>
  coveredOn?: string
  objPersonAccountMemo?: string
  objPersonAccountName?: string
  objPersonAccountNo?: string
}

/** What only the service says of a contract, and works out anew for each answer. */
type WorkedOut =
  'billFormList' | 'statusDesc' | 'adviceTag' | 'renewalFault' | 'dueAgain' | 'doorsLeft' | 'letOn' | 'houseNames'
type Terms = Omit<RentAgreement & RentContract, keyof Stored | WorkedOut>
type Parties = ReturnType<typeof companyFields> & ReturnType<typeof ownerFields> & ReturnType<typeof tenantFields>

/** A lease, or a contract with an owner: code for both reads the counterpart by its side's names. */
export interface Contract extends Stored, Partial<Parties>, Terms {
  name: string
  status: number
  fkCompanyId: string
  fkDefEmpId: string
  lockDate?: string
  abortImg?: string
  /** the contract in whose reminder it is named */
  remindedWith?: string
  /** the states of its rooms before it and after it */
  roomsBefore?: Record<string, number>
  roomsLeft?: Record<string, number | undefined>
  /** when a tenant left a room before the end, and who were tenants before */
  vacated?: Record<string, string>
  /** the time at which its end was entered: until then everybody thought that it went on */
  abortTime?: string
  formerTenants?: string[]
  /** who looked after it before, the last first */
  handedBy?: string[]
  was?: { until: string; fields: object }[]
}

/** Owners' bills that are approved and paid as one. */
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
  /** what lay there before the first flow */
  opening?: number
}

/** A payment or income outside contracts, with what its form says of it. */
export interface RequestedBill
  extends Stored, Approved, Partial<Omit<RentOtherBill & RentNovationBill, keyof (Stored & Approved) | Said>> {
  /** 1 brings money, 2 costs it */
  type: number
  fkCompanyId: string
  applyAmount: number
  otherAmount: number
  objPersonType: number
  objPersonId: string
  objPersonName: string
  reopened?: number
  /** on a claim: when the member spent the money */
  claimedAt?: string
  /** on a shareholder's part of a dividend: the id of that dividend */
  dividendId?: string
}
type Said = 'type' | 'fkCompanyId' | 'applyAmount' | 'otherAmount' | 'objPersonType' | 'objPersonId' | 'objPersonName'

/** Money that goes from one account to another. */
export interface Transfer extends Stored {
  fkCompanyId: string
  fromFkAccountId: string
  toFkAccountId: string
  /** what leaves the one, what of it the bank keeps, and what reaches the other */
  transferAmount: number
  commit: number
  amount: number
  status: number
  type?: string
  financeTime: string
  /** the decision with which it was handed in */
  submitted?: string
  createName?: string
  memo?: string
  picPaths?: string
}

/** What the bank says that an account holds at the end of a day. */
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
  /** the day from which on it has stood empty, and the one on which it was given up */
  vacantSince: string
  removedOn?: string
}

/** Kinds of records whose fields the compiler knows. Others hold whatever is written into them. */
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
