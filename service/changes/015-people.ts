import { each, type Change } from '../kernel/changes'

const open = 2

/** Who comes back is there again: clients who were deleted and have reserved anew, and colleagues who had handed over. */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    const kept = team.by('PredetermineHome', 'status', open)
    const needed = new Set([...team.all('RentAgreement'), ...kept].map(({ fkTenantId }) => fkTenantId))
    each(team, 'RentTenant', ({ id, status }) => (String(status) === '0' && needed.has(id) ? { status: 1 } : undefined))
    // who comes back has no deputy any more, and still gets from them what was theirs
    each(team, 'EnterpriseEmp', ({ heirId, handedRoles }) =>
      heirId && handedRoles ? { handedRoles: { ...handedRoles, to: heirId } } : undefined,
    )
  }
}
