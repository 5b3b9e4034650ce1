import { each, type Change } from '../kernel/changes'

const open = 2

/** A client who was deleted came back with their next reservation, but into no list. */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    const kept = team.by('PredetermineHome', 'status', open)
    const needed = new Set([...team.all('RentAgreement'), ...kept].map(({ fkTenantId }) => fkTenantId))
    each(team, 'RentTenant', ({ id, status }) => (String(status) === '0' && needed.has(id) ? { status: 1 } : undefined))
  }
}
