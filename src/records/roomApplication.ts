import type { AuditStep } from './auditStep'

/** Asks that a room which is let may seek another tenant. */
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
  /** why it was rejected */
  finalMemo?: string
  createName?: string
  createTime?: string
  auditList?: AuditStep[]
  /** whoever asks has handed it in, and may take it back */
  recallable?: boolean
}
