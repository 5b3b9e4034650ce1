import { ensureList } from '../../src/utils/groupBy'
import { updateEach, type Change } from '../kernel/changes'
import { everyRecord } from '../kernel/group'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/**
 * Corrects keys of tenants who renewed under another name. They were given to the former name, and stopped working when
 * that lease ended. Now they belong to the tenant of the lease in which they were given.
 */
export const change: Change = (_, teams) => {
  for (const team of teams)
    for (const kind of ['DoorKey', 'SharedKey', 'LockCode', 'DoorCard', 'Fingerprint', 'Face'])
      updateEach(team, kind, ({ fkDeviceId, givenTo, createTime, givenOn = createTime }) => {
        const room = givenTo && team.get('Device', fkDeviceId)?.fkHousingId
        if (!room) return
        // a key taken from a link is as old as the link
        const day = (givenOn < createTime ? givenOn : createTime).slice(0, 10)
        const stays = staysIn(team, room).map((leases) => leases.filter(({ begDate }) => begDate <= day))
        const [lease, ...earlier] = stays.findLast(({ length }) => length)?.toReversed() ?? []
        const isOthers = lease?.fkTenantId !== givenTo && earlier.some((one) => namesOf(one).includes(givenTo))
        return isOthers ? { givenTo: lease!.fkTenantId } : undefined
      })
}

const namesOf = ({ fkTenantId, formerTenants = [], fkTenantName: name, fkTenantTel, fkTenantIdno }: Doc): string[] => [
  fkTenantId,
  ...formerTenants,
  ...[fkTenantTel, fkTenantIdno].flatMap((number) => (name && number ? `${name} ${number}` : [])),
]

/** The leases of a room in order, grouped where the tenants were taken for the same person. */
function staysIn(team: Records, room: string) {
  const stays: Doc[][] = []
  for (const lease of team.fold('RentAgreement', everyRecord, '', byRoom).get(room) ?? []) {
    const names = namesOf(lease)
    const isSame = (one: Doc) => one.id === lease.reletAgreementId || namesOf(one).some((name) => names.includes(name))
    if (stays.at(-1)?.some(isSame)) stays.at(-1)!.push(lease)
    else stays.push([lease])
  }
  return stays
}

const draft = 1
function byRoom(leases: readonly Doc[]) {
  const naming = new Map<string, Doc[]>()
  const begun = leases.filter(
    ({ status, begDate, abortDate }) => status !== draft && (!abortDate || abortDate >= begDate),
  )
  for (const lease of begun.toSorted((a, b) => (a.begDate < b.begDate ? -1 : 1)))
    for (const { fkHousingId } of lease.housingFormList) ensureList(naming, String(fkHousingId)).push(lease)
  return naming
}
