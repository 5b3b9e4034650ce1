import { computed, reactive } from 'vue'
import { noCompany, type Company } from '@/components/selectCompany/company'
import { usePage } from '@/shell/page'

/** A company as lists and reports ask for it. */
interface Asked {
  fkCompanyId?: string | null
  fkCompanyName?: string | null
}

/** The company that was chosen where the user came from: what lies behind a figure is about the same one. */
export function linkedCompany(): { fkCompanyId?: string; fkCompanyName?: string } {
  const { fkCompanyId, fkCompanyName } = usePage().query
  return fkCompanyId ? { fkCompanyId, fkCompanyName } : {}
}

/**
 * Narrows a list to one company, at first to the one that it asks for. Choosing and clearing are the same road:
 * `const { company, choose } = useCompanyFilter(list.reload)` with
 * `<SelectCompany v-bind="company" @clear-data="choose" />`. The company's name comes with it, for lists that ask for both.
 * `chosen` is what the page hands on to those that its figures open, which begin with their `linkedCompany`.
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
