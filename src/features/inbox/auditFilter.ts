import { reactive } from 'vue'
import { useCompanyFilter } from '@/blocks/useCompanyFilter'
import { usePage } from '@/shell/page'

/** What is asked of the bills that wait for approval: by the link that opened the page, and by the user. */
export function useAuditFilter() {
  const { code = null, groupType, linkUrl } = usePage().query
  const asked = reactive<Record<string, any>>({ code, fkCompanyName: '所属公司', groupType, linkUrl })
  const { company, choose } = useCompanyFilter(
    (chosen, fkCompanyName) => Object.assign(asked, chosen, { fkCompanyName }),
    asked,
  )
  return { asked, company, choose }
}
