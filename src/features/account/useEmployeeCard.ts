import { roleShiftApi } from '@/api/roleShiftApi'
import { useLoad } from '@/blocks/useLoad'
import { stored } from '@/platform/storage'
import type { EnterpriseEmpTips } from '@/records/account'
import { signedIn } from '@/utils/session'

/** The user's own card in the current team, at first as last stored. Empty for guests. */
export function useEmployeeCard() {
  const { data: card, reload } = useLoad<Partial<EnterpriseEmpTips>>(
    () => roleShiftApi.getDetailTipsEmp({ reqId: stored.houseUserInfo?.enterpriseEmpId }),
    {},
  )
  if (signedIn()) card.value = stored.rentUserInfo ?? {}
  return { card, loadCard: async () => signedIn() && reload() }
}
