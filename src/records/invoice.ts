import type { AuditStep } from './auditStep'
import type { DecisionRow } from './decision'
import type { Amount } from '@/utils/money'

/** The kinds of invoice by their codes, as they are chosen, and as lists write them. */
export const invoiceTypes = [
  { id: 1, name: '增值税普通电子发票', written: '增值税普通电子发票' },
  { id: 2, name: '增值税专用发票', written: '增值税专业发票' },
] as const

export const writtenType = (type: unknown) => invoiceTypes.find(({ id }) => id === Number(type))?.written ?? ''

export const invoiceStates = { draft: 1, pending: 2, agreed: 3, rejected: 4, void: 5 } as const
export const invoiceTabs = [
  { id: invoiceStates.draft, name: '草稿' },
  { id: invoiceStates.pending, name: '待审' },
  { id: invoiceStates.agreed, name: '已审' },
  { id: invoiceStates.rejected, name: '驳回' },
] as const

/** A recipient of earlier invoices. */
export interface InvoiceUser {
  id?: string
  companyName: string
  companyTaxCode?: string
  email?: string
}

/** A room as printed on an invoice. */
export interface PrintedRoom {
  name?: string
  fkHousingName: string
  certificateNo?: string
}

/** An application for an invoice over the rent and property fees of a period. */
export interface RentInvoiceApply extends DecisionRow {
  id?: string
  status?: number
  statusDesc?: string
  fkCompanyId?: string
  fkCompanyName?: string
  type?: number
  typeDesc?: string
  /** the invoice's recipient */
  companyName?: string
  companyTaxCode?: string
  email?: string
  /** a month's rent, times the months */
  rentPrice?: Amount
  rentNum?: Amount
  rentAmount?: Amount
  propertyPrice?: Amount
  propertyNum?: Amount
  propertyAmount?: Amount
  totalAmount?: Amount
  begDate?: string
  endDate?: string
  /** the room's name as printed, not the name of a stored room */
  fkHousingName?: string
  certificateNo?: string
  picPaths?: string
  memo?: string
  createName?: string
  createTime?: string
  /** 0: may still be withdrawn */
  cancelTag?: number
  /** somebody else has submitted it, so that the user can't change it */
  ofOthers?: boolean
  /** the level of approval that decides next, from 1 */
  curAuditLevel?: number
  /** invoiced in this quarter so far */
  accumulate?: Amount
  /** 1: the approver has added figures and pictures */
  finalAuditFlag?: number
  finalTotalAmount?: Amount
  finalUsingAmount?: Amount
  finalRelateAmount?: Amount
  finalPicPaths?: string
  finalMemo?: string
  auditList?: AuditStep[]
}
