import type { CurrentUser, EnterpriseEmpTips, LoginAnswer } from '@/records/account'

/** The stored input of a form. */
export interface TypedForm {
  record: object
  /** its idempotency key, if it was sent and got no answer */
  key?: string
  /** it was sent to add a record, so it asks whether to go on with that */
  isNew?: boolean
  /** a picture or video was not uploaded yet */
  lacksFile?: boolean
}

/** The data that stays on the phone between runs: the login, its user, the chosen service, and unfinished forms. */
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
  /** the phone number that last opened a door here, and the tokens from doors */
  wmjPhone?: string
  wmjTokenList?: string[]
}

/** Values that the phone refuses to store, since storage is full or switched off. They last until the app closes. */
const unstoredValues = new Map<string, string>()

/** Reads, writes and deletes stored values like fields of an object. Unreadable ones count as missing. */
export const phoneStorage: Stored = new Proxy({} as Stored, {
  get(_, key) {
    try {
      return JSON.parse(unstoredValues.get(String(key)) ?? localStorage.getItem(String(key)) ?? 'null') ?? undefined
    } catch {
      return undefined
    }
  },
  set(_, key, value) {
    const text = JSON.stringify(value ?? null)
    unstoredValues.delete(String(key))
    try {
      localStorage.setItem(String(key), text)
    } catch {
      unstoredValues.set(String(key), text)
    }
    return true
  },
  deleteProperty(_, key) {
    unstoredValues.delete(String(key))
    try {
      localStorage.removeItem(String(key))
    } catch {
      // then nothing was stored
    }
    return true
  },
})
