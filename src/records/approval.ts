import type { Amount } from '@/utils/money'

/** A decision of the user. `fkObjpersonName` and `huoseName` are the service's spelling. */
export interface ApprovalRecord {
  id: string
  /** the page of the decided record, with its query */
  linkUrl: string
  name?: string
  auditName?: string
  fkObjpersonName?: string
  huoseName?: string
  dataFlagDesc?: string
  fkCompanyName?: string
  type: number
  curAuditTime: string
  curAuditAmount: Amount
  curAuditStatus: number
  curAuditStatusDesc: string
}

/** The query of lists of decisions; the service ignores the month. */
export const approvalQuery = { fkCompanyName: '所属公司', groupType: '1', billYearMonth: '2023-05' }
