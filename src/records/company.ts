import type { LogEntry } from './log'

/** An operating company lets and rents rooms and holds accounts; a property company is a counterpart of bills. */
export interface RentCompany {
  id?: string
  type: 1 | 2
  name: string
  simpleName?: string
  bootDate?: string
  logo?: string
  /** number of the business licence */
  idno?: string
  contact?: string
  tel?: string
  invoiceEmail?: string
  address?: string
  bankName?: string
  accountName?: string
  bankNo?: string
  /** 0: no longer in use */
  status: 0 | 1
  /** 1: proposed where a company is to be chosen */
  defaultTag?: 0 | 1
  accountItems?: RentAccount[]
  /** changes of its bank account, the latest first */
  accountChanges?: LogEntry[]
}

/** A company's account. */
export interface RentAccount {
  id?: string
  type: 1
  name?: string
  fkCompanyId?: string
  fkCompanyName?: string
  accountBank?: string
  accountNum?: string
  logo?: string
  memo?: string
  status?: 0 | 1
}

export interface RentProject {
  id?: string
  name?: string
  memo?: string
  fkCompanyId?: string
  fkCompanyName?: string
}
