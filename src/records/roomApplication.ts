import type { AuditStep } from './auditStep'

/** An application to offer a let room to other tenants. */
export interface RentHousingBill {
  revision?: string
  id?: string
  fkHousingId?: string
  fkHousingName?: string
  houseNo?: string
  fkCompanyId?: string
  fkCompanyName?: string
  /** the letting status that is asked for: 3 sublet, 4 not renewing */
  applyAgreementStatus: number
  applyAgreementStatusDesc?: string
  billMemo?: string
  picPaths?: string
  /** 1 draft, 2 pending, 3 agreed, 4 rejected */
  status?: number
  statusDesc?: string
  /** the reason for its rejection */
  finalMemo?: string
  createName?: string
  createTime?: string
  auditList?: AuditStep[]
  /** true if the user submitted it and may withdraw it */
  recallable?: boolean
  /** somebody else has submitted it, so that the user can't change it */
  ofOthers?: boolean
}
