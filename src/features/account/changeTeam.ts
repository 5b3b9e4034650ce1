import { leaseApi } from '@/api/leaseApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { stored } from '@/platform/storage'
import type { CurrentUser, EnterpriseEmpTips } from '@/records/account'
import { succeeded } from '@/utils/succeeded'
import { forgetTeam } from './session'

/** The user goes on in another team, or in none. Pages read from the phone who they are there, so that is asked at once. */
export async function changeTeam() {
  forgetTeam()
  const [user, card] = await Promise.all([
    succeeded(leaseApi.userBaseInfo<CurrentUser>()),
    succeeded(roleShiftApi.getDetailTipsEmp<EnterpriseEmpTips>()),
  ])
  if (user) stored.houseUserInfo = user.data
  if (card) stored.rentUserInfo = card.data
}
