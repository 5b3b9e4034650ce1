import { reactive } from 'vue'
import { useCompanyFilter } from '@/blocks/useCompanyFilter'
import { usePage } from '@/shell/page'

/** What is asked of the bills that wait for approval: by the link that opened the page, and by the user. */
export function useAuditFilter() {
  const { code = null, groupType, linkUrl } = usePage().query
  const anyCompany = { id: '', name: '所属公司' }
  const asked = reactive<Record<string, unknown>>({ code, fkCompanyName: anyCompany.name, groupType, linkUrl })
  const { company, choose } = useCompanyFilter(
    (chosen, fkCompanyName) => Object.assign(asked, chosen, { fkCompanyName }),
    anyCompany,
  )
  return { asked, company, choose }
}
