/*
 * Answers the home page with figures about the team's rooms and with the functions that the user
 * has put there. The figures are worked out from the room records on each request. The chosen
 * functions are kept as ids on the member record, so each membership has its own choice, and they
 * are matched with the user's current functions when read.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { RoomFigures } from '../../../src/records/home'
import { decimal, showAmount } from '../../../src/utils/money'
import { page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { chosenFunctions, functionsOf } from '../../model/people'
import { roomFigures, selectRooms, totalArea } from '../../model/rooms'

serve(newfunctionApi, {
  // Each figure is spread into three properties that start with its key: the number of rooms,
  // their area and a link.
  getRentHousingStatic: (_, w) =>
    Object.fromEntries(
      roomFigures(w).flatMap(({ key, rooms, link }) => [
        [`${key}NumVal`, rooms.length],
        [`${key}SizeVal`, showAmount(totalArea(rooms))],
        [`${key}NumUrl`, link],
      ]),
    ) as RoomFigures,
})

serve(leaseApi, {
  getRentHousingAgreementRate(_, w) {
    const all = selectRooms(w, { type: 2 })
    // The rate is by area, not by number of rooms. A room without agreementStatus counts as 0, so
    // it is left out of the used area.
    const used = totalArea(all.filter((room) => Number(room.agreementStatus ?? 0) !== 0))
    const total = totalArea(all)
    // With 30 of 80 in use this gives 37.5%. Without any area it answers 0% and avoids dividing by
    // zero.
    return [{ usingRate: total ? `${decimal(used).div(total).times(100).round(1)}%` : '0%' }]
  },
})

serve(mobileApi, {
  /** The functions that the user has chosen for this team's home page, without those that they may no longer use. */
  listUsuallyFunction(query, w) {
    const open = new Map<string, object>(functionsOf(w).map((entry) => [entry.id, entry]))
    const chosen: string[] = w.member?.homeFunctionIds ?? []
    // Keeps the order in which the user chose. An id that isn't in the map becomes an empty list,
    // which flatMap drops.
    return page(
      chosen.flatMap((id) => open.get(id) ?? []),
      query,
    )
  },
  addUsuallyFunction({ fkFunctionIdList }, w) {
    const member = w.member ?? refuse('请先加入团队')
    w.put('EnterpriseEmp', member.id, { homeFunctionIds: chosenFunctions(fkFunctionIdList) })
  },
})
