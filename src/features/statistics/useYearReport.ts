import { reactive } from 'vue'
import { useCompanyFilter } from '@/blocks/useCompanyFilter'
import { useNewDay } from '@/blocks/useNewDay'
import { noCompany } from '@/components/selectCompany/company'
import { usePage } from '@/shell/page'

/** The query of a yearly report, with a company or building if one is chosen. */
export interface YearQuery {
  yearMonth: number | string
  fkCompanyName: string
  fkCompanyId?: string
  fkBuildingName: string
  fkBuildingId?: string
}

/** A yearly report. `reload` gets the whole query whenever the year or company changes. */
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
  useNewDay(load)
  return { query, load, company, choose }
}
