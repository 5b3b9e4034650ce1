import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { invoiceState } from '../../../src/records/invoice'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { given, page, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { byQuarter, quarterOf } from '../../model/counted'
import { worksIn } from '../../model/people'
import { period, within } from '../../model/period'
import { name } from './applications'

type Query = Record<string, any>

/** Invoices that were issued in a query's period. */
const issued = (w: World, { fkCompanyId, ...query }: Query) =>
  select(name, { fkCompanyId, status: invoiceState.agreed }, w).filter(({ invoiceDate }) =>
    within(invoiceDate, period(w.today, query)),
  )
/** Invoices that were requested in a year and aren't issued yet. */
const waiting = (w: World, { fkCompanyId, billYear }: Query) =>
  select(name, { fkCompanyId, status: invoiceState.pending }, w).filter(({ createTime }) =>
    createTime.startsWith(String(billYear)),
  )

const total = (invoices: readonly Doc[]) => sum(invoices.map(({ totalAmount }) => totalAmount))
const ofType = (type: unknown) => (invoice: Doc) => !given(type) || invoice.type === Number(type)
const amounts = (time: string, invoices: readonly Doc[]) => ({
  time,
  amountOrd: total(invoices.filter(ofType(1))),
  amountMaj: total(invoices.filter(ofType(2))),
  amountAll: total(invoices),
})

const dayOf = ({ invoiceDate }: Doc) => invoiceDate as string
const quarters = (invoices: readonly Doc[]) =>
  [1, 2, 3, 4].map((quarter) =>
    amounts(
      `第${quarter}季度`,
      invoices.filter((one) => quarterOf(dayOf(one)) === quarter),
    ),
  )

const companyOf = (w: World, { fkCompanyId }: Doc): string => w.get('RentCompany', fkCompanyId)?.name ?? ''
const list = (w: World, query: Query, invoices: readonly Doc[]) =>
  page(invoices.filter(ofType(query.invoiceType)), query, (invoice) => ({
    ...show(name, invoice, w),
    houseNames: invoice.fkHousingName,
  }))

serveTo((w) => worksIn(w, '发票'), workOvertimeApi, {
  sticsInvoice({ fkCompanyId, billYear }, w) {
    const year = issued(w, { fkCompanyId, billYear })
    return {
      retList: byQuarter(year, dayOf).flatMap(({ name, rows, months }) => [
        ...months.map(({ month, rows }) => amounts(`${Number(month.slice(5))}月`, rows)),
        amounts(name, rows),
      ]),
      retListThis: quarters(year),
      retListLast: quarters(issued(w, { fkCompanyId, billYear: billYear - 1 })),
    }
  },
  sticsInvoiceYearByNot: (query, w) =>
    groupBy(waiting(w, query), (one) => companyOf(w, one)).map((some) => amounts(companyOf(w, some[0]!), some)),
})
serveTo((w) => worksIn(w, '发票'), leaseBaseApi, {
  getPageStaticInvoiceApplyItemDetail: (query, w) => list(w, query, issued(w, query)),
  /** The pending invoices of a company. The query has only its name. */
  getPageStaticInvoiceApplyByNoItemDetail: ({ fkCompanyName, ...query }, w) =>
    list(
      w,
      query,
      waiting(w, query).filter((one) => companyOf(w, one) === fkCompanyName),
    ),
})
