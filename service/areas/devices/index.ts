import { inUse } from '../../kernel/kind'
import type { World } from '../../kernel/world'
import { freeDevice } from '../../model/doors'
import './binding'
import './commands'
import './credentials'
import './keys'
import './registry'

/** Rooms that were deleted in former times have kept their devices. */
export function daily(w: World) {
  for (const device of w.all('Device')) {
    const room = w.get('RentHousing', device.fkHousingId)
    if (room && !inUse(room)) freeDevice(w, device)
  }
}
