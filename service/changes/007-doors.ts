import type { Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

const isGone = (doc?: Doc) => String(doc?.status) === '0'

/** Frees the devices of deleted rooms, and removes the keys to them and those of members who have left. */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    for (const device of team.all('Device'))
      if (isGone(team.get('RentHousing', device.fkHousingId))) freeDevice(team, device)
    for (const { mobile, leaveDate } of team.by('EnterpriseEmp', 'status', 0))
      if (mobile && team.by('EnterpriseEmp', 'mobile', mobile).every(isGone)) endKeys(team, mobile, leaveDate)
  }
}

function freeDevice(team: Records, { id, status }: Doc) {
  // pending requests stay, and so do the codes of offline locks, which can't be told to forget them
  const isGood = { DoorKey: (key: Doc) => key.status, SharedKey: () => true, LockCode: () => status === 1 }
  for (const [kind, ends] of Object.entries(isGood))
    for (const key of team.by(kind, 'fkDeviceId', id)) if (ends(key)) team.remove(kind, key.id)
  team.put('Device', id, { fkHousingId: '', fkBuildingId: '' })
}

/** Removes the keys of a former member, except those that they got later as a guest. */
function endKeys(team: Records, phone: string, since?: string) {
  for (const kind of ['DoorKey', 'Face'])
    for (const { id, createTime } of team.by(kind, 'phone', phone))
      if (!since || createTime < since) team.remove(kind, id)
}
