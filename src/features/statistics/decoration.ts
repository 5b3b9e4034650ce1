import { byCompany, byProject, byRoom, type Filter } from '@/blocks/filters'
import { usePage } from '@/shell/page'
import { parseRecord } from '@/utils/parse'

/** The query of the statistics of decoration costs, and of the lists behind their figures. */
export interface DecorationQuery {
  fkCompanyId?: string | null
  fkCompanyName?: string
  fkProjectId?: string | null
  fkProjectName?: string
  fkHousingId?: string
  fkHousingName?: string
  staticType?: number
  /** first and last day; empty means any */
  rangeDate?: readonly string[]
  /** 1 bills, 2 flows */
  dataBelong?: number
  fkFeeItemId?: string
  fkPeopleId?: string
  queryType?: number
}

export const companyFilter: Filter = { ...byCompany, none: { id: null, name: '所属公司' } }
export const decorationFilters = [companyFilter, byProject, byRoom]

/** The query to send, with the period in the service's fields. */
export function datedQuery<Query extends DecorationQuery>(query: Query) {
  const [staticBegTime, staticEndTime] = query.rangeDate ?? []
  return { ...query, ...((staticBegTime || staticEndTime) && { staticBegTime, staticEndTime }) }
}

/** The query that a figure passed to the list behind it. */
export function linkedQuery(): DecorationQuery {
  const { queryStr, twoFeeId } = usePage().query
  return { ...parseRecord<DecorationQuery>(queryStr), ...(twoFeeId && { fkFeeItemId: twoFeeId }) }
}
