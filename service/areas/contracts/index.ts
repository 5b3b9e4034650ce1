import type { World } from '../../kernel/world'
import { endDue } from '../../model/endings'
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

export function daily(w: World) {
  endDue(w)
  remind(w)
}
