import { ref } from 'vue'
import { leaseApi } from '@/api/leaseApi'
import { loginApi } from '@/api/loginApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { loginPage, tabs } from '@/pages'
import { stored } from '@/platform/storage'
import type { CurrentUser, EnterpriseEmpTips, LoginAnswer } from '@/records/account'
import { usePage } from '@/shell/page'
import { relaunch, renewTabs, switchTab } from '@/shell/stack'
import { config } from '@/utils/config'
import { tokenHeaders } from '@/utils/request'
import { succeeded } from '@/utils/succeeded'

/** Names and rights hold for one person in one team. */
function forgetPerson() {
  delete stored.houseUserInfo
  delete stored.rentUserInfo
}

/** Pages read from the phone who the user is. The home tab asks that by itself; whoever goes on elsewhere asks it here. */
async function meetPerson() {
  const [user, card] = await Promise.all([
    succeeded(leaseApi.userBaseInfo<CurrentUser>()),
    succeeded(roleShiftApi.getDetailTipsEmp<EnterpriseEmpTips>()),
  ])
  if (user) stored.houseUserInfo = user.data
  if (card) stored.rentUserInfo = card.data
}

/** Grows with every change of team, so that a page that stays open can clear what it shows of the former one. */
export const teamChanges = ref(0)

/** Nothing of the former team stays: neither its amounts on the other tabs nor the user's rights in it. */
export function forgetTeam() {
  forgetPerson()
  teamChanges.value++
  renewTabs()
}

/** The user goes on in another team, or in none. */
export async function changeTeam() {
  forgetTeam()
  await meetPerson()
}

/** Keeps the login and goes on: to the page that waits for it below, else home. */
export function useStartLogin() {
  const { query, back } = usePage()
  return async (answer: LoginAnswer) => {
    if (answer.phone !== stored.houseUserInfo?.phone) forgetPerson()
    stored.mobileInfo = answer
    delete stored.freeInter // else the next start would take this login to the trial service
    if (Number(query.state) !== 1) return switchTab(tabs[0].path)
    await meetPerson()
    back(1, 'initData')
  }
}

export function startTrial(token: string) {
  forgetPerson()
  stored.mobileInfo = { token }
  stored.freeInter = 1
  switchTab(tabs[0].path)
}

/** Forgets the login on this phone and at the service; who comes back to the trial service keeps it with `keepTrial`. */
export function endLogin(keepTrial = false) {
  const headers = { 'content-type': 'application/json', ...tokenHeaders() }
  // whoever has no line signs out all the same
  fetch(config.api_url + loginApi.signOut.path, { method: 'POST', headers, body: '{}', keepalive: true }).catch(
    console.debug,
  )
  delete stored.mobileInfo
  if (!keepTrial) delete stored.freeInter
  relaunch(loginPage)
}
