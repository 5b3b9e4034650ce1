import { roleShiftApi } from '@/api/roleShiftApi'
import { useLoad } from '@/blocks/useLoad'
import { phoneStorage } from '@/platform/storage'
import type { EnterpriseEmpTips } from '@/records/account'
import { isSignedIn } from '@/utils/session'

/** The user's own card in the current team, at first as last stored. Empty for guests. */
export function useEmployeeCard() {
  const { data: card, reload } = useLoad<Partial<EnterpriseEmpTips>>(
    () => roleShiftApi.getDetailTipsEmp({ reqId: phoneStorage.houseUserInfo?.enterpriseEmpId }),
    {},
  )
  if (isSignedIn()) card.value = phoneStorage.rentUserInfo ?? {}
  return { card, loadCard: async () => isSignedIn() && reload() }
}
