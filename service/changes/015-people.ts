import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

const open = 2
const handedOver = [
  ['RentContract', 'fkDefEmpId'],
  ['RentAgreement', 'fkDefEmpId'],
  ['RentOwner', 'fkEnterpriseEmpId'],
  ['RentTenant', 'fkEnterpriseEmpId'],
] as const

/**
 * Restores deleted clients who have a lease or a reservation, and notes to whom members have handed over, so that they
 * get it back when they return.
 */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    const kept = team.by('PredetermineHome', 'status', open)
    const needed = new Set([...team.all('RentAgreement'), ...kept].map(({ fkTenantId }) => fkTenantId))
    updateEach(team, 'RentTenant', ({ id, status }) =>
      String(status) === '0' && needed.has(id) ? { status: 1 } : undefined,
    )
    // `heirId` is cleared when a member returns, so the deputy is noted with the roles; some are back already
    const keepers = new Map<string, string>()
    for (const [kind, keeper] of handedOver)
      for (const doc of team.all(kind) as Doc[]) if (doc.handedBy?.length) keepers.set(doc.handedBy[0], doc[keeper])
    updateEach(team, 'EnterpriseEmp', ({ id, heirId, handedRoles }) => {
      const to = heirId || keepers.get(id)
      return to && handedRoles ? { handedRoles: { ...handedRoles, to } } : undefined
    })
  }
}
