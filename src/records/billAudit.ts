import type { Seen } from './decision'
/** A payment on a contract's bill that somebody gives an opinion on. */
export interface BillAudit extends Seen {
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
