import { updateEach, type Change } from '../kernel/changes'

const [raised, assigned] = [1, 2]
const unassigned = {
  status: raised,
  maintenancePeople: undefined,
  maintenancePhone: undefined,
  maintenanceTime: undefined,
  handedBy: undefined,
}

/** Makes repairs unhandled whose repairer has left the team: nobody else could be sent to them. */
export const change: Change = (root, teams) => {
  const isOver = ({ status }: Record<string, any>) => Number(status) === 0
  for (const team of teams) {
    if (isOver(root.get('Enterprise', team.team) ?? {})) continue // its members return with it
    const staff = team.all('EnterpriseEmp')
    const phones = (left: boolean) => staff.filter((one) => isOver(one) === left).map(({ mobile }) => mobile)
    const [former, present] = [phones(true), phones(false)]
    updateEach(team, 'RentRepairReport', ({ status, maintenancePhone: phone }) =>
      status === assigned && former.includes(phone) && !present.includes(phone) ? unassigned : undefined,
    )
  }
}
