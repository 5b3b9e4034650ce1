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
  /** its area when the contract was signed */
  fkHousingSize: number | string
  /** its current area, in answers of the service */
  houseSize?: number | string | null
}
export const roomNames = (rooms: readonly ContractRoom[]) => rooms.map((room) => room.fkHousingName).join(',')
export const totalRoomSize = (rooms: readonly ContractRoom[]) => sum(rooms.map((room) => room.fkHousingSize))

/** The company's data that a contract stores, as of the day of signing. */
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

/** An owner in lists, where papers and bank account have the same field names as in contracts. */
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
/** A contract's name, made of its counterpart's current name. */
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
  /** of a settlement: 1 draft, 2 pending, 3 agreed, 4 rejected */
  status?: number
  /** of a settlement: 2 if it is paid to the counterpart */
  direction?: number
  /** the amount before the end of the contract reduced it */
  totalAmountAgreed?: number
  /** the open amount that only waits for withdrawn payments to be entered again */
  reopened?: number
  /** -1 waived, 0 nothing initiated, 1 a part, 2 all of it */
  payStatus: -1 | 0 | 1 | 2
  /** initiated for collection or payment */
  totalAmountPay: number
  /** the part of it on a sheet that is still a draft */
  totalAmountDraft?: number
  /** not initiated yet */
  totalAmountSurplus: number
  /** received or paid, as booked by finance */
  auditAmount: number
  auditStatus: number
  auditStatusDesc: string
  /** 1: money may be registered on it */
  showBtnFlag: number
  /** true if the open amount may be waived */
  waivable?: boolean
  /** true if the user submitted it and may withdraw it */
  recallable?: boolean
}

/** Subjects of deposits that are returned when a contract ends: to the tenant, and by the owner. */
export const depositSubjects = { paid: '1405441409755575301', received: '1405441409755574600' }

/** A draft's bills can still change; those of a locked contract are collected or paid. */
export const contractStates = { draft: 1, locked: 2, ended: 3 } as const

/** The state of a contract that ends on this day: it stays locked up to the day before. */
export const stateEndedOn = (day: string) => (day > getNowDate() ? contractStates.locked : contractStates.ended)

/** The papers that belong to a contract: pictures and one document, as stored paths. */
export interface Attachment {
  attachImg?: string
  propertyImg?: string
  attachPdf?: string
  attachPdfName?: string
}

/** Fields of leases and owner contracts. Forms hand the whole record from page to page, and send all of it. */
export interface Contract extends Terms {
  id?: string
  revision?: string
  /** one of `contractStates` */
  status?: number
  signDate: string
  /** the paid part of the deposit */
  depositPaid?: number
  /** the last day, if the contract was ended early */
  abortDate?: string
  /** the amount that is due again today if the early end is revoked */
  dueAgain?: number
  fkCompanyId?: string
  fkCompanyName?: string
  /** 1: created from a room, which can't be changed */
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
  /** its rooms as one text, and their total area */
  houseNames?: string
  houseSizes?: number
  billFormList?: ContractBill[]
  attachFormList?: Attachment[]
  /** 2: ended, and its settlement may be registered */
  adviceTag?: number
  /** the reason why it can't be renewed */
  renewalFault?: string
  /** a warning about keys, cards and codes that stay valid after its end */
  doorsLeft?: string
  /** a warning about the other lease of a tenant who changes rooms */
  moved?: string
}

/** A tenant lease: one of the user's companies lets rooms to a tenant. */
export interface RentAgreement extends Contract {
  fkTenantId?: string
  fkTenantName?: string
  fkTenantTel?: string
  /** the lease that this one renews, or replaces after a change of rooms */
  reletAgreementId?: string
  replaceAgreementId?: string
  /** the reservation that it was made from, with its earnest money */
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
  /** 1: send reminders of payments, some days ahead at an hour of the day */
  callConfigType?: string
  callConfigValDay?: string
  callConfigValHour?: string
  reletContractId?: string
  /** the last days of rent and property fees, if they differ from the contract's, and the reason for the end */
  abortDateRent?: string
  abortDateProperty?: string
  abortMemo?: string
  /** 1: transferred to another owner */
  replaceOwnerTag?: number
  /** tenants of its rooms, with the end of their leases */
  letOn?: { room: string; tenant: string; until: string }[]
}

/** A contract in the lists behind figures. */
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

/** A contract in a list, with the progress of its bills. */
export interface ContractRow {
  id: string
  houseNames: string
  priceIssue: number | string
  periodVal: number | string | null
  periodUnit?: number | string | null
  begDate: string
  endDate: string
  /** the last day, if the contract ends early */
  abortDate?: string
  signDate: string
  status: number
  curEmpName?: string
  /** the responsible member, under either name */
  fkDefEmpName?: string
  fkEnterpriseEmpName?: string
  centum: number
  finish: number
  total: number
  reletAgreementId?: string
  replaceAgreementId?: string
  reletContractId?: string
}
