import type { CurrentUser, EnterpriseEmpTips, LoginAnswer } from '@/records/account'

/** What stays on the phone between runs: the login, who it belongs to, and which service was chosen. */
interface Stored {
  mobileInfo?: LoginAnswer
  /** 1 after a trial login */
  freeInter?: number
  /** 1 the public service, 2 a private one */
  interType?: number
  privateAddress?: { ip: string; port: string }
  houseUserInfo?: CurrentUser
  rentUserInfo?: EnterpriseEmpTips
}

/** Read, assign or delete a key as on any record. What cannot be read or kept counts as not there. */
export const stored: Stored = new Proxy({} as Stored, {
  get(_, key) {
    try {
      return JSON.parse(localStorage.getItem(String(key)) ?? 'null') ?? undefined
    } catch {
      return undefined
    }
  },
  set(_, key, value) {
    try {
      localStorage.setItem(String(key), JSON.stringify(value))
    } catch {
      // no room, or storage is switched off: the value lasts as long as the page that holds it
    }
    return true
  },
  deleteProperty(_, key) {
    try {
      localStorage.removeItem(String(key))
    } catch {
      // nothing was kept then
    }
    return true
  },
})
