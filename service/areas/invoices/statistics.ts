/*
 * Adds up issued and pending invoices by month, quarter, company and type, and lists the invoices
 * behind those sums. Issued ones are dated by invoiceDate and pending ones by createTime, since
 * they have no issue date yet. Both selections feed the same helpers, so the tables and the lists
 * rest on the same rows.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { invoiceStates } from '../../../src/records/invoice'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { isGiven, page, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { companyName } from '../../model/companies'
import { worksIn } from '../../model/people'
import { groupByQuarter, isWithin, period, quarterOf } from '../../model/period'
import { invoiceKind } from './applications'

type Query = Record<string, any>

/** Invoices that were issued in a query's period. */
const issuedInvoices = (w: World, { fkCompanyId, ...query }: Query) =>
  select(invoiceKind, { fkCompanyId, status: invoiceStates.agreed }, w).filter(({ invoiceDate }) =>
    isWithin(invoiceDate, period(w.today, query)),
  )
/** Invoices that were requested in a year and aren't issued yet. */
const unissuedInvoices = (w: World, { fkCompanyId, billYear }: Query) =>
  select(invoiceKind, { fkCompanyId, status: invoiceStates.pending }, w).filter(({ createTime }) =>
    createTime.startsWith(String(billYear)),
  )

const invoiceTotal = (invoices: readonly Doc[]) => sum(invoices.map(({ totalAmount }) => totalAmount))
/**
 * Without a type, every invoice passes. The type in a query may be text, hence the conversion.
 */
const ofType = (type: unknown) => (invoice: Doc) => !isGiven(type) || invoice.type === Number(type)
/**
 * The last amount is summed over all given invoices, not from the two before it.
 */
const amountsByType = (time: string, invoices: readonly Doc[]) => ({
  time,
  amountOrd: invoiceTotal(invoices.filter(ofType(1))),
  amountMaj: invoiceTotal(invoices.filter(ofType(2))),
  amountAll: invoiceTotal(invoices),
})

const issuedOn = ({ invoiceDate }: Doc) => invoiceDate as string
/**
 * Returns four rows in any case, so this year and the last can be compared row by row.
 */
const quarterRows = (invoices: readonly Doc[]) =>
  [1, 2, 3, 4].map((quarter) =>
    amountsByType(
      `第${quarter}季度`,
      invoices.filter((one) => quarterOf(issuedOn(one)) === quarter),
    ),
  )

/**
 * The type is filtered here because the selections above only look at company, state and time.
 */
const listInvoices = (w: World, query: Query, invoices: readonly Doc[]) =>
  page(invoices.filter(ofType(query.invoiceType)), query, (invoice) => ({
    ...show(invoiceKind, invoice, w),
    houseNames: invoice.fkHousingName,
  }))

serveTo((w) => worksIn(w, '发票'), workOvertimeApi, {
  // In retList, the months of a quarter come first and their sum follows. A month such as 2026-03
  // is labelled 3月. The subtraction for retListLast also turns a year sent as text into a number.
  sticsInvoice({ fkCompanyId, billYear }, w) {
    const year = issuedInvoices(w, { fkCompanyId, billYear })
    return {
      retList: groupByQuarter(year, issuedOn).flatMap(({ name, rows, months }) => [
        ...months.map(({ month, rows }) => amountsByType(`${Number(month.slice(5))}月`, rows)),
        amountsByType(name, rows),
      ]),
      retListThis: quarterRows(year),
      retListLast: quarterRows(issuedInvoices(w, { fkCompanyId, billYear: billYear - 1 })),
    }
  },
  // Groups by company name, as the detail call below is given only that name. A group has at least
  // one invoice, so its first one can supply the label.
  sticsInvoiceYearByNot: (query, w) =>
    groupBy(unissuedInvoices(w, query), (one) => companyName(w, one.fkCompanyId)).map((some) =>
      amountsByType(companyName(w, some[0]!.fkCompanyId), some),
    ),
})
serveTo((w) => worksIn(w, '发票'), leaseBaseApi, {
  getPageStaticInvoiceApplyItemDetail: (query, w) => listInvoices(w, query, issuedInvoices(w, query)),
  /** The pending invoices of a company. The query has only its name. */
  getPageStaticInvoiceApplyByNoItemDetail: ({ fkCompanyName, ...query }, w) =>
    listInvoices(
      w,
      query,
      unissuedInvoices(w, query).filter((one) => companyName(w, one.fkCompanyId) === fkCompanyName),
    ),
})
