import { roleShiftApi } from '@/api/roleShiftApi'
import { useLoad } from '@/blocks/useLoad'
import { stored } from '@/platform/storage'
import type { EnterpriseEmpTips } from '@/records/account'

/** The user's own card in the current team; nobody's until the home tab has told who the user is. */
export function useEmployeeCard() {
  const { data: card, reload } = useLoad<Partial<EnterpriseEmpTips>>(
    () => roleShiftApi.getDetailTipsEmp({ reqId: stored.houseUserInfo?.enterpriseEmpId }),
    {},
  )
  return { card, loadCard: async () => stored.houseUserInfo && reload() }
}
