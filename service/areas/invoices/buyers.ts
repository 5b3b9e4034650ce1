/*
 * Stores invoice buyers for users who work in 发票, through the common handlers that list, add, edit
 * and remove records of a kind; the kind's check asks for a company name.
 */
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { add, edit, declareKind, list, remove } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { worksIn } from '../../model/people'

/** Buyers on invoices, stored for the next one. */
const buyerKind = 'InvoiceUser'
declareKind(buyerKind, {
  search: ['companyName', 'companyTaxCode', 'email'],
  check: ({ companyName }) => !companyName && '请输入开票对象',
})

serveTo((w) => worksIn(w, '发票'), newfunctionApi, {
  invoiceUserList: list(buyerKind),
  addInvoiceUser: add(buyerKind),
  editInvoiceUser: edit(buyerKind),
  removeInvoiceUser: remove(buyerKind),
})
