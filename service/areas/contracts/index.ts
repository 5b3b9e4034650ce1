/*
 * Loads this area's modules for their side effects, such as registering request handlers, and
 * offers its daily work.
 */
import type { World } from '../../kernel/world'
import { remindToLock } from '../../model/contracts'
import { endDueContracts } from '../../model/endings'
import { serviceWorld } from '../../model/people'
import { remindOfBills } from './reminders'

import './batch'
import './contracts'
import './credit'
import './documents'
import './endings'
import './owners'
import './papers'
import './payments'
import './people'
import './plan'

export function daily(user: World) {
  const w = serviceWorld(user)
  // Due contracts end first, before any reminders go out.
  endDueContracts(w)
  remindOfBills(w)
  remindToLock(w)
}
