import type { Amount } from '@/utils/money'
import type { AuditStep } from './auditStep'
import type { ContractBill } from './contract'

/** Money that an owner has got on a bill, or is to get. */
interface OwnerPayment {
  /** on which it was paid, or asked for */
  payDate?: string
  /** what it waits for; empty once it has been paid */
  underWay?: string
  /** 1 a part of the bill, 2 the rest of it */
  payStatus: number
  payAmount: Amount
  /** vouchers */
  img?: string
  memo?: string
}

/** An owner's bill as it stands alone, with whom it is for. */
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
  /** what is put on a sheet to pay it */
  billPayId?: string
  payItemList?: { id: string; partList?: OwnerPayment[] }[]
  /** of a settlement: 4 rejected */
  status?: number
  auditList?: AuditStep[]
}
