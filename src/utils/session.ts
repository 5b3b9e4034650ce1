import { stored } from '@/platform/storage'
import { loginPage } from '@/pages'
import type { Right } from '@/records/account'
import { replace, top } from '@/shell/stack'

export const signedIn = () => Boolean(stored.mobileInfo?.token)

/** For features that need a login: without one, the login page takes the place of the page that asks. */
export function isLogin() {
  if (signedIn()) return true
  if (top.value) replace(top.value, loginPage)
  return false
}

/** What the service would refuse is not offered. */
export const may = (right: Right) => stored.houseUserInfo?.rights?.includes(right) ?? true

/** The same in the team that a page was opened for, which may be another one of the user's: its `rights` go with the page. */
export const mayIn = (rights: string | undefined, right: Right) => rights?.split(',').includes(right) ?? may(right)

/** Administrators and the person in charge may change who looks after a record. */
export function hasManagerOwnRight(empId?: string | number | null) {
  const user = stored.houseUserInfo
  if (!user) return false
  return Boolean(user.enterpriseLoginId) || (Boolean(empId) && String(empId) === String(user.enterpriseEmpId))
}
