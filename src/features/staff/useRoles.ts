import { computed, shallowRef } from 'vue'
import type { Role } from '@/records/role'
import { usePage } from '@/shell/page'

/** The roles that a form gives somebody, in the user's or the given team. `choose` opens the page to tick them. */
export function useRoles(fkEnterpriseId?: string) {
  const { open, offer } = usePage()
  const roles = shallowRef<Pick<Role, 'id' | 'name'>[]>([])
  const names = computed(() => roles.value.map(({ name }) => name))
  offer({ changeRole: (rows) => (roles.value = rows.map(({ id, name }) => ({ id, name }))) })
  return {
    ids: computed(() => roles.value.map(({ id }) => id)),
    names,
    text: computed(() => names.value.join()),
    choose: () => open('/pagesA/admin/selectRole', { currRoleData: roles.value, fkEnterpriseId }),
  }
}
