import { loginPage, tabs } from '@/pages'
import { stored } from '@/platform/storage'
import type { LoginAnswer } from '@/records/account'
import { usePage } from '@/shell/page'
import { relaunch, renewTabs, switchTab } from '@/shell/stack'

/** Names and rights hold for one person in one team. They are known again when the home tab has asked for them. */
function forgetPerson() {
  delete stored.houseUserInfo
  delete stored.rentUserInfo
}

/** Nothing of the former team stays: neither its amounts on the other tabs nor the user's rights in it. */
export function forgetTeam() {
  forgetPerson()
  renewTabs()
}

/** Keeps the login and goes on: to the page that waits for it below, else home. */
export function useStartLogin() {
  const { query, back } = usePage()
  return (answer: LoginAnswer) => {
    if (answer.phone !== stored.houseUserInfo?.phone) forgetPerson()
    stored.mobileInfo = answer
    delete stored.freeInter // else the next start would take this login to the trial service
    if (Number(query.state) === 1) back(1, 'initData')
    else switchTab(tabs[0].path)
  }
}

export function startTrial(token: string) {
  forgetPerson()
  stored.mobileInfo = { token }
  stored.freeInter = 1
  switchTab(tabs[0].path)
}

/** Forgets the login on this phone; who comes back to the trial service keeps it with `keepTrial`. */
export function endLogin(keepTrial = false) {
  delete stored.mobileInfo
  if (!keepTrial) delete stored.freeInter
  relaunch(loginPage)
}
