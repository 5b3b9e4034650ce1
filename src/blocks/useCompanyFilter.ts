import { reactive } from 'vue'
import { noCompany, type Company } from '@/components/selectCompany/company'
import { usePage } from '@/shell/page'

/**
 * Narrows a list to one company. Choosing and clearing are the same road:
 * `const { company, choose } = useCompanyFilter(list.reload)` with
 * `<SelectCompany v-bind="company" @clear-data="choose" />`. The company's name comes with it, for lists that ask for both.
 */
export function useCompanyFilter(
  reload: (query: { fkCompanyId: string }, name: string) => unknown,
  { id, name }: Pick<Company, 'id' | 'name'> = noCompany,
) {
  const company = reactive({ resultId: id, resultName: name })
  function choose(chosen: Company = noCompany) {
    company.resultId = chosen.id
    company.resultName = chosen.name
    void reload({ fkCompanyId: chosen.id }, chosen.name)
  }
  usePage().offer({ selectCompanyResult: choose })
  return { company, choose }
}
