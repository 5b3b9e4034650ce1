import { roomStateNames } from '../../src/records/room'
import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

const [vacant, rented, reserved, sublet, ending] = [0, 1, 2, 3, 4]
const [waiting, over] = [2, 3]

/**
 * Notes in leases what was agreed with their tenants, from which rooms now get their letting status. Until now, rooms got
 * back the status that they had before a change. Some stayed reserved without a reservation, or had one and were let.
 */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    const leases: Doc[] = team.all('RentAgreement').filter(({ status }) => status !== over)
    const byRoom = new Map<string, Doc[]>()
    for (const lease of leases)
      for (const { fkHousingId } of lease.housingFormList ?? [])
        byRoom.set(String(fkHousingId), [...(byRoom.get(String(fkHousingId)) ?? []), lease])
    const open: Doc[] = team.by('PredetermineHome', 'status', waiting)
    const keeping = (room: string) => open.find(({ housingIds }) => housingIds.includes(room))

    const left = (lease: Doc, room: string) => {
      const next = byRoom.get(room)!.filter(({ begDate }) => begDate > lease.begDate)
      const were = next.flatMap(({ roomsBefore, fkPredId }) => [
        roomsBefore?.[room],
        team.get('PredetermineHome', fkPredId)?.before?.[room],
      ])
      const states = [team.get('RentHousing', room)?.agreementStatus, keeping(room)?.before?.[room], ...were]
      return states.find((state) => state === sublet || state === ending || (state === vacant && lease.vacated?.[room]))
    }
    updateEach(team, 'RentAgreement', (lease) => {
      if (lease.status === over) return
      const rooms: string[] = (lease.housingFormList ?? []).map((room: Doc) => String(room.fkHousingId))
      const noted = rooms.map((room) => [room, left(lease, room)] as const).filter(([, state]) => state !== undefined)
      return { roomsLeft: noted.length ? Object.fromEntries(noted) : undefined }
    })

    updateEach(team, 'RentHousing', ({ id, agreementStatus: before }) => {
      const isKept = Boolean(keeping(id))
      if (isKept === (before === reserved)) return
      const agreementStatus = isKept ? reserved : byRoom.has(id) ? rented : vacant
      const change = [before, agreementStatus].map((status) => roomStateNames[status]?.word).join(' → ')
      const notes = `${isKept ? '已有预定' : '预定已失效'}：${change}`
      // reports read the former states from the log
      team.add('Log', { topic: 'room', notes, homeId: id, agreementStatus, before: { agreementStatus: before } })
      return { agreementStatus, vacantSince: agreementStatus === vacant ? team.today : '' }
    })
  }
}
