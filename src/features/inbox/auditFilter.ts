import { reactive } from 'vue'
import { linkedCompany, useCompanyFilter } from '@/blocks/useCompanyFilter'
import { usePage } from '@/shell/page'

/** The query for bills that wait for approval, made of the page's link and the user's choice. */
export function useAuditFilter() {
  const { code = null, name, groupType, linkUrl } = usePage().query
  const asked = reactive<Record<string, any>>({
    code,
    fkCompanyName: '所属公司',
    ...linkedCompany(),
    name,
    groupType,
    linkUrl,
  })
  const { company, choose } = useCompanyFilter(
    (chosen, fkCompanyName) => Object.assign(asked, chosen, { fkCompanyName }),
    asked,
  )
  return { asked, company, choose }
}
