import { addDays } from '../../src/records/term'
import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'
import { convertTextFields } from '../kernel/values'
import type { Records } from '../kernel/world'

/**
 * Gives keys, codes and cards a holder, and ends them when that holder has to leave. Tenants and members are found by
 * phone number; all else belongs to the current tenants if it began in their time. What began earlier may have been
 * handed on: its holder stays unknown, and it works until its own end, so that nobody is locked out.
 */
export const change: Change = (_, teams) => {
  for (const team of teams)
    for (const kind of ['DoorKey', 'LockCode', 'DoorCard', 'Fingerprint', 'Face'])
      updateEach(team, kind, (stored) => {
        const key = convertTextFields(stored)
        const { endTime = '', endtime = endTime } = key
        // ends proposed by the forms have seconds, picked ones have none
        return { givenTo: ownerOf(team, key), givenOn: team.now, asLong: endtime.length !== 'YYYY-MM-DD HH:mm'.length }
      })
}

interface Stay {
  from: string
  until: string
  tenant: string
  numbers: string[]
}
const forLetting = 2

function ownerOf(team: Records, key: Doc): string | undefined {
  const { fkDeviceId, phone, createTime, startTime = '', starttime = startTime } = key
  const room = team.get('RentHousing', team.get('Device', fkDeviceId)?.fkHousingId)
  const isRoom = room?.type === forLetting
  const rooms = isRoom ? [room] : phone ? team.by('RentHousing', 'type', forLetting) : []
  const stays = rooms.flatMap(({ id }) => staysIn(team, id))
  const isHere = ({ until }: Stay) => until >= team.today
  const theirs = phone ? stays.filter(({ numbers }) => numbers.includes(phone)) : []
  const member = phone && team.by('EnterpriseEmp', 'mobile', phone).find(({ status }) => String(status) !== '0')
  const known = theirs.find(isHere)?.tenant ?? member?.id ?? theirs[0]?.tenant
  if (known || !isRoom) return known ?? ''
  const began = (starttime > createTime ? starttime : createTime).slice(0, 10)
  const stay = stays.findLast(({ from, until }) => from <= began && began <= until)
  if (stay) return isHere(stay) ? stay.tenant : undefined
  return stays.some((one) => one.from > began) ? undefined : ''
}

/** The tenants of a room, one after another. A renewal continues a stay. */
function staysIn(team: Records, roomId: string) {
  const stays: Stay[] = []
  const leases = leasesOf(team, roomId).toSorted((a, b) => (a.begDate < b.begDate ? -1 : 1))
  for (const { begDate, abortDate, fkTenantId, fkTenantTel } of leases) {
    const before = stays.at(-1)
    const until = abortDate || '9999-12-31'
    if (before && before.tenant === fkTenantId) before.until = until
    else {
      if (before && before.until >= begDate) before.until = addDays(begDate, -1)
      const numbers = [fkTenantTel, team.get('RentTenant', fkTenantId)?.tel]
      stays.push({ from: begDate, until, tenant: fkTenantId, numbers })
    }
  }
  return stays
}

const byRoom = (leases: readonly Doc[]) => {
  const naming = new Map<string, Doc[]>()
  for (const lease of leases)
    if (!lease.abortDate || lease.abortDate >= lease.begDate)
      for (const { fkHousingId } of lease.housingFormList)
        naming.set(String(fkHousingId), [...(naming.get(String(fkHousingId)) ?? []), lease])
  return naming
}
const everyLease = () => ''
const leasesOf = (team: Records, roomId: string) => team.fold('RentAgreement', everyLease, '', byRoom).get(roomId) ?? []
