import type { CurrentUser, EnterpriseEmpTips, LoginAnswer } from '@/records/account'

/** A form that is kept. */
export interface TypedForm {
  record: object
  /** its idempotency key, if it was sent and got no answer */
  key?: string
  /** its user closed it before the answer came */
  closed?: boolean
}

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
  /** forms that were open when the phone put the app aside, or got no answer */
  typed?: Record<string, TypedForm | undefined>
  rentAppVersionInfo?: { version: string }
  /** who last opened a door with this phone, and the passes that doors gave it */
  wmjPhone?: string
  wmjTokenList?: string[]
}

/** What the phone refuses to keep (no room, storage switched off) lasts until the app closes. */
const refused = new Map<string, string>()

/** Read, assign or delete a key as on any record. What cannot be read counts as not there. */
export const stored: Stored = new Proxy({} as Stored, {
  get(_, key) {
    try {
      return JSON.parse(refused.get(String(key)) ?? localStorage.getItem(String(key)) ?? 'null') ?? undefined
    } catch {
      return undefined
    }
  },
  set(_, key, value) {
    const text = JSON.stringify(value ?? null)
    refused.delete(String(key))
    try {
      localStorage.setItem(String(key), text)
    } catch {
      refused.set(String(key), text)
    }
    return true
  },
  deleteProperty(_, key) {
    refused.delete(String(key))
    try {
      localStorage.removeItem(String(key))
    } catch {
      // nothing was kept then
    }
    return true
  },
})
