/** An entry of a document's approval history. */
export interface AuditStep {
  curAuditTime?: string | null
  /** 2 waiting, 3 agreed, 4 rejected */
  curAuditStatus?: number | string | null
  curAuditEmpName?: string | null
  /** the submitter's remark, or the auditor's opinion */
  curAuditMemo?: string | null
  /** 1: the submitter's own entry */
  applicantTag?: number | string | null
  /** the next step, if that is no approval */
  waitsFor?: string
  /** names what was done, if that was no decision, such as 免收款 */
  did?: string
}
