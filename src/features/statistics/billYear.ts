import type { Amount } from '@/utils/money'
import { parseRecord } from '@/utils/parse'

/** The due, settled and open amounts. */
export interface Amounts {
  amountTotal?: Amount
  amountOk?: Amount
  amountUn?: Amount
}
interface Month extends Amounts {
  yearMonthDesc?: string
  yearMonthVal: string
}
export interface Quarter extends Amounts {
  name: string
  dataList?: Month[]
}
/** The bills of a year, by quarters and their months. */
export interface BillYear extends Amounts {
  yearDesc?: string
  dataList?: Quarter[]
}

/** The query and amounts that a report passes to the list behind a month's figure. */
export interface LinkedFigure extends Amounts {
  fkCompanyId?: string | null
  fkCompanyName?: string
  billCopyQuarter?: string
  billYearMonth?: string
  yearMonthVal?: string
  queryType?: number
  status?: number
  pageSize?: number
}

/** Reads a `LinkedFigure` from the page's query, with the field names that the list sends. */
export function linkedFigure(str: string | undefined): LinkedFigure {
  const { billQuarter: billCopyQuarter, ...record } = parseRecord<LinkedFigure & { billQuarter?: string }>(str) ?? {}
  const { yearMonthVal: billYearMonth } = record
  return { ...record, ...(billCopyQuarter && { billCopyQuarter }), ...(billYearMonth && { billYearMonth }) }
}

/** The name of the company. Without an id, the passed name is only the filter's placeholder. */
export const companyAsked = ({ fkCompanyId, fkCompanyName }: LinkedFigure) => (fkCompanyId ? fkCompanyName : '全部')
