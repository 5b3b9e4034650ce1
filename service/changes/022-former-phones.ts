import { updateEach, type Change } from '../kernel/changes'

/**
 * Notes the phone numbers of former members, whose passwords open nothing when a colleague gets the number. Members
 * without a first day came with a company from another team, and never had access to this one.
 */
export const change: Change = (_, teams) => {
  for (const team of teams)
    updateEach(team, 'EnterpriseEmp', ({ id, status, mobile, joinDate }) =>
      String(status) === '0' && joinDate !== undefined ? { formerPhones: { [mobile]: id } } : undefined,
    )
}
