import type { World } from '../../kernel/world'
import { remindToLock } from '../../model/contracts'
import { endDue } from '../../model/endings'
import { byItself } from '../../model/people'
import { remind } from './reminders'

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
  const w = byItself(user)
  endDue(w)
  remind(w)
  remindToLock(w)
}
