import { reactive } from 'vue'
import { useCompanyFilter } from '@/blocks/useCompanyFilter'
import { noCompany } from '@/components/selectCompany/company'
import { usePage } from '@/shell/page'

/** What the letting business is asked about: a year, and one company or building where they are chosen. */
export interface YearQuery {
  yearMonth: number | string
  fkCompanyName: string
  fkCompanyId?: string
  fkBuildingName: string
  fkBuildingId?: string
}

/** A report of a year. `reload` gets the whole question whenever the year or the company changes. */
export function useYearReport(reload: (query: YearQuery) => unknown) {
  const page = usePage()
  const { yearMonth, buildId, buildName } = page.query
  const query = reactive<YearQuery>({
    yearMonth: yearMonth || new Date().getFullYear(),
    fkCompanyName: noCompany.name,
    fkBuildingName: buildName || '所属楼盘',
    ...(buildId && { fkBuildingId: buildId }),
  })
  const load = (change: Partial<YearQuery> = {}) => reload({ ...Object.assign(query, change) })
  const { company, choose } = useCompanyFilter(({ fkCompanyId }, fkCompanyName) => load({ fkCompanyId, fkCompanyName }))
  page.on('pullDown', () => load())
  return { query, load, company, choose }
}
