import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/**
 * Times that somebody picked, and that lie ahead, stand: no longer than they said, and also when they begin after a tenant
 * has left. What is open past such an end stays open, since people may have been told so. Links know which tenants took
 * them, and what else was taken of them, so that all of it ends with the last of these.
 */
export const change: Change = (root, teams) => {
  for (const team of teams) {
    for (const kind of ['DoorKey', 'SharedKey', 'LockCode', 'DoorCard', 'Fingerprint', 'Face'])
      updateEach(team, kind, (key) => {
        const { startTime = '', starttime = startTime, endTime = '', endtime = endTime } = key
        if (endtime.length !== 'YYYY-MM-DD HH:mm'.length || endtime <= team.now) return
        const last = tenancyEnd(team, key)
        // if only the day of a proposed end was changed, its time is still there
        const asLong = endtime.endsWith('23:59') && key.asLong
        return { asLong, ...(last && starttime.slice(0, 10) > last && { givenTo: '' }) }
      })
    for (const link of team.all('SharedKey')) learnTakers(root, team, link)
  }
}

/** The last day of a tenant in the room behind a door. Undefined if they stay on after their lease has run out. */
function tenancyEnd(team: Records, { givenTo, fkDeviceId }: Doc): string | undefined {
  const room = team.get('Device', fkDeviceId)?.fkHousingId
  const leases = givenTo ? team.by('RentAgreement', 'fkTenantId', givenTo) : []
  return leases
    .filter(({ housingFormList }) => housingFormList.some(({ fkHousingId }) => String(fkHousingId) === room))
    .flatMap(({ abortDate, endDate }) => abortDate || (endDate >= team.today ? endDate : []))
    .sort()
    .at(-1)
}

function learnTakers(root: Records, team: Records, { id, fkDeviceId, takers = [], createTime, starttime }: Doc) {
  const phones: string[] = takers.flatMap((user: string) => root.get('User', user)?.phone ?? [])
  const sharedWith = phones.flatMap((phone) => tenantsWith(team, phone, createTime.slice(0, 10)))
  team.put('SharedKey', id, { sharedWith })
  for (const key of phones.flatMap((phone) => team.by('DoorKey', 'phone', phone)))
    if (key.fkDeviceId === fkDeviceId && key.starttime === starttime && key.createTime >= createTime)
      team.put('DoorKey', key.id, { takenFrom: id, sharedWith })
}

/** The tenants with a phone number who had not left by a day. */
function tenantsWith(team: Records, phone: string, day: string) {
  const leases = [
    ...team.by('RentAgreement', 'fkTenantTel', phone),
    ...team.by('RentTenant', 'tel', phone).flatMap(({ id }) => team.by('RentAgreement', 'fkTenantId', id)),
  ]
  const isHere = ({ begDate, abortDate }: Doc) => !abortDate || (abortDate >= begDate && abortDate >= day)
  return [...new Set(leases.filter(isHere).map(({ fkTenantId }) => String(fkTenantId)))]
}
