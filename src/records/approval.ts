import type { Amount } from '@/utils/money'

/** Something that the user has decided. Two names are spelled as the service has them. */
export interface ApprovalRecord {
  id: string
  /** the page of what it was about, with its query */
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

/** What their lists are asked for; the service takes no notice of the month. */
export const approvalQuery = { fkCompanyName: '所属公司', groupType: '1', billYearMonth: '2023-05' }
