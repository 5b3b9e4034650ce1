import type { LogEntry } from './log'
import type { Counterpart } from './tenant'

/** An owner, who lets rooms to one of the team's companies, with the account to which rent is paid. */
export interface RentOwner extends Counterpart {
  accountName?: string
  bankName?: string
  bankNo?: string
  /** changes of the account, the latest first */
  accountChanges?: LogEntry[]
}
