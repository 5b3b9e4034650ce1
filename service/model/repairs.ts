import { repairStates } from '../../src/records/repair'
import { show } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { tellHolders } from './messages'
import { serviceWorld } from './people'

export function repairNews(w: World, header: string, id: string) {
  const { fkHousingName, faultDescription } = show('RentRepairReport', w.need('RentRepairReport', id), w)
  const sourceUrl = `/pagesA/handleRepaire/detail?id=${id}`
  return { header, message: `${fkHousingName}：${faultDescription}`, fkBillId: id, sourceUrl }
}

const unassigned = {
  status: repairStates.raised,
  maintenancePeople: undefined,
  maintenancePhone: undefined,
  maintenanceTime: undefined,
  handedBy: undefined,
}

/**
 * Makes the repairs of a member who has left unhandled again, so that they can be given to others. Tells all who handle
 * repairs, even the user, who may not know that there were any.
 */
export function reopenRepairs(w: World, { mobile }: Doc) {
  for (const { id, status } of w.by('RentRepairReport', 'maintenancePhone', mobile)) {
    if (status !== repairStates.assigned) continue
    w.put('RentRepairReport', id, unassigned)
    const news = repairNews(w, '新的报修', id)
    tellHolders(serviceWorld(w), '报事报修', { ...news, message: `${news.message}（维修人员已离职，请重新安排）` })
  }
}
