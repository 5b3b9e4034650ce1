import { getNowDate } from '@/utils/common'
import { sum, type Amount } from '@/utils/money'
import type { PlannedBill, Terms } from './billPlan'
import type { RentCompany } from './company'
import type { RentTenant } from './tenant'

/** A room as a contract names it. */
export interface ContractRoom {
  id: string
  fkHousingId: string
  fkHousingName: string
  fkHousingSize: number | string
}
export const roomNames = (rooms: readonly ContractRoom[]) => rooms.map((room) => room.fkHousingName).join(',')
export const roomSize = (rooms: readonly ContractRoom[]) => sum(rooms.map((room) => room.fkHousingSize))

/** What a contract keeps of the company, as it is on the day of signing. */
export const companyFields = (company: Partial<RentCompany>) => ({
  fkCompanyId: company.id,
  fkCompanyName: company.name,
  fkCompanyCode: company.idno,
  fkCompanyContact: company.contact,
  fkCompanyTel: company.tel,
  fkCompanyAddress: company.address,
  fkCompanyAccountName: company.accountName,
  fkCompanyBankName: company.bankName,
  fkCompanyBankNo: company.bankNo,
  fkCompanyInvoiceEmail: company.invoiceEmail,
})

/** An owner as lists give them, who call papers and bank account as contracts do. */
export interface OwnerRow {
  id: string
  name: string
  tel?: string
  address?: string
  fkOwnerIdname?: string
  fkOwnerIdno?: string
  fkOwnerAccountName?: string
  fkOwnerBankName?: string
  fkOwnerBankNo?: string
}
export const ownerFields = (owner: OwnerRow) => ({
  fkOwnerId: owner.id,
  fkOwnerName: owner.name,
  fkOwnerTel: owner.tel,
  fkOwnerAddress: owner.address,
  fkOwnerIdname: owner.fkOwnerIdname,
  fkOwnerIdno: owner.fkOwnerIdno,
  fkOwnerAccountName: owner.fkOwnerAccountName,
  fkOwnerBankName: owner.fkOwnerBankName,
  fkOwnerBankNo: owner.fkOwnerBankNo,
})
export const tenantFields = (tenant: RentTenant) => ({
  fkTenantId: tenant.id,
  fkTenantName: tenant.name,
  fkTenantTel: tenant.tel,
  fkTenantIdname: tenant.idname,
  fkTenantIdno: tenant.idno,
  fkTenantAddress: tenant.address,
})
/** A contract is called by its counterpart, whoever that is now. */
export const contractName = (counterpart?: string) => `${counterpart}的合约`

/** A bill of a contract. Owner contracts have the same amounts under the same names. */
export interface ContractBill extends Omit<PlannedBill, 'type' | 'payStatus'> {
  id: string
  revision?: string
  /** the page that shows it */
  linkUrl: string
  type: number
  typeDesc: string
  totalMemo?: string
  /** of a settlement, as documents have it: 1 draft, 2 pending, 3 agreed, 4 rejected */
  status?: number
  /** of a settlement: 2 where it is paid to the counterpart */
  direction?: number
  /** what it claimed before the contract's end made it less */
  totalAmountAgreed?: number
  /** asked for beyond what the contract claims, since money on it was taken back or refused */
  reopened?: number
  /** -1 waived, 0 nothing initiated, 1 a part, 2 all of it */
  payStatus: -1 | 0 | 1 | 2
  /** initiated for collection or payment */
  totalAmountPay: number
  /** of that, what stands on a sheet that nobody has handed in */
  totalAmountDraft?: number
  /** not initiated yet */
  totalAmountSurplus: number
  /** what finance has received or paid */
  auditAmount: number
  auditStatus: number
  auditStatusDesc: string
  /** 1: money may be registered on it */
  showBtnFlag: number
  /** what is open of it need not be paid, if somebody says so */
  waivable?: boolean
  /** whoever asks has handed it in, and may take it back */
  recallable?: boolean
}

/** Subjects of what goes back when a contract ends: to the tenant, and from the owner. */
export const deposits = { paid: '1405441409755575301', received: '1405441409755574600' }

/** A draft's bills can still change; once it is locked they are collected or paid. */
export const contractStates = { draft: 1, locked: 2, ended: 3 } as const

/** A contract is in force until its last day has come. */
export const stateEndedOn = (day: string) => (day > getNowDate() ? contractStates.locked : contractStates.ended)

/** The papers that belong to a contract: pictures and one document, as stored paths. */
export interface Attachment {
  attachImg?: string
  propertyImg?: string
  attachPdf?: string
  attachPdfName?: string
}

/** What both kinds of contracts share. Forms carry it from page to page and send it whole. */
export interface Contract extends Terms {
  id?: string
  revision?: string
  /** one of `contractStates` */
  status?: number
  signDate: string
  /** what was paid of the deposit */
  depositPaid?: number
  /** the day on which it was ended before its time */
  abortDate?: string
  /** what is due by today again if it goes on after all */
  dueAgain?: number
  fkCompanyId?: string
  fkCompanyName?: string
  /** 1: begun from a room, which is fixed then */
  isSelect?: number
  housingFormList: ContractRoom[]
  showHouseName?: string
  showHouseSize?: string | number
  periodValName?: string
  unitName?: string
  fkDefEmpName?: string
  memo?: string
  name?: string
  statusDesc?: string
  /** its rooms as one text, and what they measure together */
  houseNames?: string
  houseSizes?: number
  billFormList?: ContractBill[]
  attachFormList?: Attachment[]
  /** 2: ended, and its settlement may be registered */
  adviceTag?: number
  /** why nothing can follow it in its rooms */
  renewalFault?: string
  /** what will still open the doors of its rooms when it is over */
  doorsLeft?: string
}

/** A tenant lease: one of the user's companies lets rooms to a tenant. */
export interface RentAgreement extends Contract {
  fkTenantId?: string
  fkTenantName?: string
  fkTenantTel?: string
  /** the lease that this one renews, or replaces after a change of rooms */
  reletAgreementId?: string
  replaceAgreementId?: string
  /** the reservation that it comes from, with its earnest money */
  fkPredId?: string
  dosTag?: number
  dospitAmount?: Amount
  /** 1: the reservation's rooms are fixed */
  housingDisabled?: number
  otherMemo?: string
  configDelayDay?: string | number
  delayAmount?: string | number
}

/** A contract with an owner who lets rooms to one of the user's companies. */
export interface RentContract extends Contract {
  fkOwnerId?: string
  fkOwnerName?: string
  fkOwnerTel?: string
  /** 1: payments are called to mind, some days ahead at an hour of the day */
  callConfigType?: string
  callConfigValDay?: string
  callConfigValHour?: string
  reletContractId?: string
  /** where rent and property fees stop on other days than the contract, and why it ended */
  abortDateRent?: string
  abortDateProperty?: string
  abortMemo?: string
  /** 1: it has passed to another owner */
  replaceOwnerTag?: number
  /** who lives in its rooms, and until when */
  letOn?: { room: string; tenant: string; until: string }[]
}

/** A contract as the lists behind figures show it. */
export interface SignedContract {
  id: string
  name: string
  houseNames?: string
  houseSizes?: number
  periodUnitDesc?: string
  priceIssue?: number | string
  fkEnterpriseEmpName?: string
  signDate: string
}

/** A contract in a list, with how far its bills have come. */
export interface ContractRow {
  id: string
  houseNames: string
  priceIssue: number | string
  periodVal: number | string | null
  periodUnit?: number | string | null
  begDate: string
  endDate: string
  /** the day on which it ends before its time */
  abortDate?: string
  signDate: string
  status: number
  curEmpName?: string
  /** who looks after it, by the one name or the other */
  fkDefEmpName?: string
  fkEnterpriseEmpName?: string
  centum: number
  finish: number
  total: number
  reletAgreementId?: string
  replaceAgreementId?: string
  reletContractId?: string
}
