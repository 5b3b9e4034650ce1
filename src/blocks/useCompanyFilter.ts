import { computed, reactive } from 'vue'
import { noCompany, type Company } from '@/components/selectCompany/company'
import { usePage } from '@/shell/page'

/** The query keys for a company. */
interface Asked {
  fkCompanyId?: string | null
  fkCompanyName?: string | null
}

/** The company that was chosen on the page below, so that the list behind a figure is about the same one. */
export function linkedCompany(): { fkCompanyId?: string; fkCompanyName?: string } {
  const { fkCompanyId, fkCompanyName } = usePage().query
  return fkCompanyId ? { fkCompanyId, fkCompanyName } : {}
}

/**
 * Filters a list by company, at first by the one in its query:
 * `const { company, choose } = useCompanyFilter(list.reload)` with
 * `<SelectCompany v-bind="company" @clear-data="choose" />`. `reload` also gets the company's name, for lists that send
 * both. Pass `chosen` to pages that figures open: they begin with it through `linkedCompany`.
 */
export function useCompanyFilter(
  reload: (query: { fkCompanyId: string }, name: string) => unknown,
  { fkCompanyId, fkCompanyName }: Asked = {},
) {
  const company = reactive({ resultId: fkCompanyId ?? '', resultName: fkCompanyName ?? noCompany.name })
  function choose(chosen: Company = noCompany) {
    company.resultId = chosen.id
    company.resultName = chosen.name
    void reload({ fkCompanyId: chosen.id }, chosen.name)
  }
  usePage().offer({ selectCompanyResult: choose })
  const chosen = computed(() =>
    company.resultId ? { fkCompanyId: company.resultId, fkCompanyName: company.resultName } : {},
  )
  return { company, choose, chosen }
}
