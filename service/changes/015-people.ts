import { each, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

const open = 2
const handedOver = [
  ['RentContract', 'fkDefEmpId'],
  ['RentAgreement', 'fkDefEmpId'],
  ['RentOwner', 'fkEnterpriseEmpId'],
  ['RentTenant', 'fkEnterpriseEmpId'],
] as const

/** Who comes back is there again: clients who were deleted and have reserved anew, and colleagues who had handed over. */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    const kept = team.by('PredetermineHome', 'status', open)
    const needed = new Set([...team.all('RentAgreement'), ...kept].map(({ fkTenantId }) => fkTenantId))
    each(team, 'RentTenant', ({ id, status }) => (String(status) === '0' && needed.has(id) ? { status: 1 } : undefined))
    // who comes back has no deputy any more, and still gets from them what was theirs; some are back already
    const keepers = new Map<string, string>()
    for (const [kind, keeper] of handedOver)
      for (const doc of team.all(kind) as Doc[]) if (doc.handedBy?.length) keepers.set(doc.handedBy[0], doc[keeper])
    each(team, 'EnterpriseEmp', ({ id, heirId, handedRoles }) => {
      const to = heirId || keepers.get(id)
      return to && handedRoles ? { handedRoles: { ...handedRoles, to } } : undefined
    })
  }
}
