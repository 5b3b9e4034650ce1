import { ref } from 'vue'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { useLoad } from '@/blocks/useLoad'
import type { CurrentUser } from '@/records/account'
import type { RentDepartment } from '@/records/contacts'
import { usePage } from '@/shell/page'

/** The departments of a team, by default the user's own, grouped by company; or those of one company. */
export function useDepartments(id?: string, fkCompanyId = '') {
  const { offer, on } = usePage()
  const team = ref(id)
  const companies = useLoad<{ fkCompanyName: string; list: RentDepartment[] }[]>(async () => {
    team.value ||= (await leaseApi.userBaseInfo<CurrentUser>()).data.enterpriseId
    return appApi.rentDepartmentList({ id: team.value, fkCompanyId })
  }, [])
  const load = () => companies.reload()
  void load()
  on('pullDown', load)
  offer({ initData: load })
  return { team, companies }
}
