import { inUse } from '../../kernel/kind'
import type { World } from '../../kernel/world'
import { endKeys, freeDevice } from '../../model/doors'
import './binding'
import './commands'
import './credentials'
import './keys'
import './registry'

/** Rooms that were deleted in former times have kept their devices, and people who left then their keys. */
export function daily(w: World) {
  for (const device of w.all('Device')) {
    const room = w.get('RentHousing', device.fkHousingId)
    if (room && !inUse(room)) freeDevice(w, device)
  }
  for (const { mobile, leaveDate } of w.by('EnterpriseEmp', 'status', 0))
    if (mobile && !w.by('EnterpriseEmp', 'mobile', mobile).some(inUse)) endKeys(w, mobile, leaveDate)
}
