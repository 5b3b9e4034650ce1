import type { Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

const isGone = (doc?: Doc) => String(doc?.status) === '0'

/** Deleted rooms kept their devices, and whoever had a key to them; colleagues who had left kept theirs. */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    for (const device of team.all('Device')) if (isGone(team.get('RentHousing', device.fkHousingId))) free(team, device)
    for (const { mobile, leaveDate } of team.by('EnterpriseEmp', 'status', 0))
      if (mobile && team.by('EnterpriseEmp', 'mobile', mobile).every(isGone)) endKeys(team, mobile, leaveDate)
  }
}

function free(team: Records, { id, status }: Doc) {
  // what waits for a decision stays, and an offline lock cannot be told that a code is taken back
  const isGood = { DoorKey: (key: Doc) => key.status, SharedKey: () => true, LockCode: () => status === 1 }
  for (const [kind, ends] of Object.entries(isGood))
    for (const key of team.by(kind, 'fkDeviceId', id)) if (ends(key)) team.remove(kind, key.id)
  team.put('Device', id, { fkHousingId: '', fkBuildingId: '' })
}

/** What somebody got since, as a guest, is not meant. */
function endKeys(team: Records, phone: string, since?: string) {
  for (const kind of ['DoorKey', 'Face'])
    for (const { id, createTime } of team.by(kind, 'phone', phone))
      if (!since || createTime < since) team.remove(kind, id)
}
