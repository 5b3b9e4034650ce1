import { ref } from 'vue'
import { leaseApi } from '@/api/leaseApi'
import { loginApi } from '@/api/loginApi'
import { roleShiftApi } from '@/api/roleShiftApi'
import { loginPage, tabs } from '@/pages'
import { phoneStorage } from '@/platform/storage'
import type { CurrentUser, EnterpriseEmpTips, LoginAnswer } from '@/records/account'
import { toast } from '@/shell/feedback'
import { usePage } from '@/shell/page'
import { relaunch, renewTabs, switchTab } from '@/shell/stack'
import { config } from '@/utils/config'
import { tokenHeaders } from '@/utils/request'
import { isSending } from '@/utils/submissions'
import { successfulAnswer } from '@/utils/successfulAnswer'

/** Forgets the user's name and rights, which belong to one team. */
function forgetUser() {
  delete phoneStorage.houseUserInfo
  delete phoneStorage.rentUserInfo
}

/**
 * Loads the user's name and rights, which pages read from the phone's storage. The home tab does so by itself; other
 * ways into the app call this.
 */
async function loadUser() {
  const [user, card] = await Promise.all([
    successfulAnswer(leaseApi.userBaseInfo<CurrentUser>()),
    successfulAnswer(roleShiftApi.getDetailTipsEmp<EnterpriseEmpTips>()),
  ])
  if (user) phoneStorage.houseUserInfo = user.data
  if (card) phoneStorage.rentUserInfo = card.data
}

/** Grows with every change of team, so that a page that stays open can clear what it shows of the former one. */
export const teamChanges = ref(0)

/** Forgets the former team: its data on other tabs, and the user's rights in it. */
export function forgetTeam() {
  forgetUser()
  teamChanges.value++
  renewTabs()
}

/**
 * Whether a form is still being sent, which the service would store in the next team. If so, tells the user to change the
 * team later.
 */
export const showUnfinishedSubmission = () => isSending() && (toast('上一次提交尚未完成，请稍后再切换团队'), true)

/** Switches the app to another team, or to none. */
export async function changeTeam() {
  forgetTeam()
  await loadUser()
}

/** Returns a function that stores a login and opens the page that waited for it, else the home page. */
export function useStartLogin() {
  const { query, back } = usePage()
  return async (answer: LoginAnswer) => {
    if (answer.phone !== phoneStorage.houseUserInfo?.phone) forgetUser()
    phoneStorage.mobileInfo = answer
    delete phoneStorage.freeInter // the next start would otherwise use this login with the trial service
    if (Number(query.state) !== 1) return switchTab(tabs[0].path)
    await loadUser()
    back(1, 'initData')
  }
}

export function startTrial(token: string) {
  forgetUser()
  phoneStorage.mobileInfo = { token }
  phoneStorage.freeInter = 1
  switchTab(tabs[0].path)
}

/** Signs the user out, on this phone and at the service. `keepTrial` stays with the trial service. */
export function endLogin(keepTrial = false) {
  const headers = { 'content-type': 'application/json', ...tokenHeaders() }
  // works offline, too
  fetch(config.api_url + loginApi.signOut.path, { method: 'POST', headers, body: '{}', keepalive: true }).catch(
    console.debug,
  )
  delete phoneStorage.mobileInfo
  if (!keepTrial) delete phoneStorage.freeInter
  relaunch(loginPage)
}
