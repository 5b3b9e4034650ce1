import { serialOf } from '../../src/records/device'
import type { Change } from '../kernel/changes'

/**
 * Gives the serial numbers of devices that moved with their company to its team, and frees those of deleted teams, so
 * that others can register them.
 */
export const change: Change = (root, teams) => {
  const holders = new Map<string, string[]>()
  for (const team of teams.filter((one) => !root.get('Enterprise', one.team)?.deleted))
    for (const device of team.all('Device')) {
      const serial = serialOf(device)
      holders.set(serial, [...(holders.get(serial) ?? []), team.team])
    }
  for (const { id, sn, team } of root.all('DeviceSerial')) {
    const [holder, ...others] = holders.get(serialOf({ sn })) ?? []
    if (!holder) root.remove('DeviceSerial', id)
    else if (![holder, ...others].includes(team)) root.put('DeviceSerial', id, { team: holder })
  }
}
