import type { Amount } from '@/utils/money'
import { parseRecord } from '@/utils/parse'

/** What is due, what of it has been settled, and what has not. */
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

/** What a month's figure hands to the list behind it: the report's question, and the figures. */
export interface Handed extends Amounts {
  fkCompanyId?: string | null
  fkCompanyName?: string
  billCopyQuarter?: string
  billYearMonth?: string
  yearMonthVal?: string
  queryType?: number
  status?: number
  pageSize?: number
}

/** The same as the list asks: a quarter's name is none of its filters. */
export function handed(str: string | undefined): Handed {
  const { billQuarter: billCopyQuarter, ...record } = parseRecord<Handed & { billQuarter?: string }>(str) ?? {}
  const { yearMonthVal: billYearMonth } = record
  return { ...record, ...(billCopyQuarter && { billCopyQuarter }), ...(billYearMonth && { billYearMonth }) }
}

/** Without a company the name that was handed on only asks to choose one. */
export const companyAsked = ({ fkCompanyId, fkCompanyName }: Handed) => (fkCompanyId ? fkCompanyName : '全部')
