import type { Amount } from '@/utils/money'
import type { AuditStep } from './auditStep'
import type { ContractBill } from './contract'

/** A payment to an owner on a bill, paid or still to be paid. */
interface OwnerPayment {
  /** the day of the payment, or of its request */
  payDate?: string
  /** the next step; empty once it is paid */
  underWay?: string
  /** 1 a part of the bill, 2 the rest of it */
  payStatus: number
  payAmount: Amount
  /** vouchers */
  img?: string
  memo?: string
}

/** An owner contract's bill on its own page, with its payee. */
export interface OwnerBill extends ContractBill {
  fkContractBillId?: string
  houseNamesAgreement?: string
  houseSize?: number
  /** the owner, and the company that pays */
  fkTenantNameAgreement?: string
  fkCompanyIdAgreement?: string
  fkCompanyNameAgreement?: string
  fkFeeItemName?: string
  fkOwnerAccountName?: string
  fkOwnerBankName?: string
  fkOwnerBankNo?: string
  /** the id that a sheet uses to pay it */
  billPayId?: string
  payItemList?: { id: string; partList?: OwnerPayment[] }[]
  /** of a settlement: 4 rejected */
  status?: number
  auditList?: AuditStep[]
}
