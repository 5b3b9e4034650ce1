import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { add, edit, kind, list, remove } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { worksIn } from '../../model/people'

/** Buyers on invoices, stored for the next one. */
const name = 'InvoiceUser'
kind(name, {
  search: ['companyName', 'companyTaxCode', 'email'],
  check: ({ companyName }) => !companyName && '请输入开票对象',
})

serveTo((w) => worksIn(w, '发票'), newfunctionApi, {
  invoiceUserList: list(name),
  addInvoiceUser: add(name),
  editInvoiceUser: edit(name),
  removeInvoiceUser: remove(name),
})
