import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'

/**
 * Deletes the former phone numbers that migration 022 noted for members, with the member's own id, although a colleague
 * had already got them. That colleague could not return to the team with the number.
 */
export const change: Change = (root, teams) => {
  for (const team of teams) {
    const ended: Doc[] = root.get('Enterprise', team.team)?.ended ?? []
    const returning = ended.filter(({ fkUserId }) => fkUserId).map(({ id }) => id)
    const staff = team.all('EnterpriseEmp')
    const gotLater = (phone: string, former: string) =>
      staff.some(({ id, mobile, fkUserId, formerPhones }) => {
        const hasIt = mobile === phone && (fkUserId || returning.includes(id))
        return id !== former && (hasIt || (formerPhones?.[phone] ?? id) !== id)
      })
    updateEach(team, 'EnterpriseEmp', ({ id, formerPhones }) => {
      const right = Object.entries(formerPhones ?? {}).filter(([phone, noted]) => noted !== id || !gotLater(phone, id))
      return formerPhones && { formerPhones: Object.fromEntries(right) }
    })
  }
}
