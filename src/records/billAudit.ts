import type { DecisionRow } from './decision'
/** A payment on a contract's bill that somebody gives an opinion on. */
export interface BillAudit extends DecisionRow {
  billName: string
  billAmount?: number
  objPersonName?: string
  billTime?: string
  weekName?: string
  billTypeName?: string
  /** contract: from an owner's contract; any other text: from a lease */
  fromBillTable: string
  fromBillPayId: string
  fromDocumentId: string
}
