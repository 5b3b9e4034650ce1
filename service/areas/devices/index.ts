import { inUse } from '../../kernel/kind'
import type { World } from '../../kernel/world'
import { endKeys, freeDevice } from '../../model/doors'
import './binding'
import './commands'
import './credentials'
import './keys'
import './registry'

/** In older records deleted rooms may still have devices, and people who have left their keys. */
export function daily(w: World) {
  for (const device of w.all('Device')) {
    const room = w.get('RentHousing', device.fkHousingId)
    if (room && !inUse(room)) freeDevice(w, device)
  }
  for (const { mobile, leaveDate } of w.by('EnterpriseEmp', 'status', 0))
    if (mobile && !w.by('EnterpriseEmp', 'mobile', mobile).some(inUse)) endKeys(w, mobile, leaveDate)
}
