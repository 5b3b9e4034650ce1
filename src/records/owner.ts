import type { LogEntry } from './log'
import type { Counterpart } from './tenant'

/** Whoever lets rooms to one of the team's companies, and the account to which they are paid. */
export interface RentOwner extends Counterpart {
  accountName?: string
  bankName?: string
  bankNo?: string
  /** who has changed the account, the latest first */
  accountChanges?: LogEntry[]
}
