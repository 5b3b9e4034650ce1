import { phoneStorage } from '@/platform/storage'
import { loginPage } from '@/pages'
import type { Right } from '@/records/account'
import { replacePage, topPage } from '@/shell/stack'

export const isSignedIn = () => Boolean(phoneStorage.mobileInfo?.token)

/** Like `isSignedIn`, but not with the trial's login, which knows no doors and teams outside the trial. */
export const hasAccount = () => isSignedIn() && Number(phoneStorage.freeInter) !== 1

/** Returns whether the user is signed in; if not, opens the login page in place of the current one. */
export function isLogin() {
  if (isSignedIn()) return true
  if (topPage.value) replacePage(topPage.value, loginPage)
  return false
}

/** Whether the user has a right. Pages don't offer actions that the service would refuse. */
export const may = (right: Right) => phoneStorage.houseUserInfo?.rights?.includes(right) ?? true

/** Whether the user may add somebody with a bank account. */
export const mayAddPayees = () => may('letsRooms') || may('handlesBills') || may('keepsBase')

/** Like `may`, but in the team for which a page was opened, whose `rights` are in the page's query. */
export const mayInTeam = (rights: string | undefined, right: Right) => rights?.split(',').includes(right) ?? may(right)

/** Whether the user may change the responsible member of a record: administrators and that member may. */
export function hasManagerOwnRight(empId?: string | number | null) {
  const user = phoneStorage.houseUserInfo
  if (!user) return false
  return Boolean(user.enterpriseLoginId) || (Boolean(empId) && String(empId) === String(user.enterpriseEmpId))
}
