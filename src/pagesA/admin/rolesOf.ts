import { roleShiftApi } from '@/api/roleShiftApi'

/** The roles that an employee has now, for `useGrants`. */
export async function rolesOf(employee: string | undefined) {
  const { roleIds, revision } = (await roleShiftApi.getDetailSelectRole({ reqId: employee })).data
  return { ids: roleIds as string[], revision: revision as string }
}
