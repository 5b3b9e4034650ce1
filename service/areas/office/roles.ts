/*
 * Serves the roles of a team, with the functions they allow and the members who hold them. Who
 * holds a role is stored in the roleIds of each member, not in the role, so holders are found by
 * going through the members in use. Calls that change who holds a role write first and then run
 * checkAdminRemains, which counts the stored holders of fullRoleId. Functions are offered only as
 * far as they are granted to the team.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import { fullRoleId, type FunctionOptions, type Role, type RoleFunctions } from '../../../src/records/role'
import { groupBy } from '../../../src/utils/groupBy'
import type { MenuRow } from '../../kernel/areas'
import { add, edit, inUse, declareKind, page, rowsOnPage, select, wholeSet } from '../../kernel/kind'
import { reply, serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type Records, type World } from '../../kernel/world'
import { storeBuiltIn } from '../../model/builtIn'
import { adminFunctions, asAdmin, chosenFunctions, grantedFunctions, worldIn, worldOfRecord } from '../../model/people'

declareKind('Role', { builtIn: true, check: ({ name }) => !name && '请输入角色名称' })

const memo = '拥有团队的全部功能；还要审核人员、设置权限和流程的，请在“管理员管理”中添加'
/**
 * The id is fixed because checkAdminRemains, markedFunctions and listRole recognise this role by
 * it.
 */
export const deliverRoles = (root: Records) => storeBuiltIn(root, 'Role', '管理员', { id: fullRoleId, memo, status: 1 })

/** Gives a role or a shift to exactly these members. */
export function setHolders(w: World, field: 'roleIds' | 'shiftIds', id: string, members: string[]) {
  for (const member of w.all('EnterpriseEmp').filter(inUse)) {
    const has: string[] = member[field] ?? []
    // Members who are already right are skipped, so their record and successor stay untouched. If
    // a and b hold the role and the list is b and c, then a loses it, c gets it and b is passed
    // over.
    if (has.includes(id) === members.includes(member.id)) continue
    const now = has.includes(id) ? has.filter((one) => one !== id) : [...has, id]
    // A change of roles also clears the successor, who took over only the earlier job. A change of
    // shifts leaves the successor alone.
    w.put('EnterpriseEmp', member.id, { [field]: now, ...(field === 'roleIds' && { heirId: '' }) })
  }
}

const roleHolders = (w: World, { id }: Doc) =>
  w.all('EnterpriseEmp').filter((member) => inUse(member) && member.roleIds.includes(id))

/** Without an administrator, nobody could give roles any more. */
export function checkAdminRemains(w: World) {
  if (!roleHolders(w, w.need('Role', fullRoleId)).length) refuse('至少需要一名人员拥有管理员角色')
}

/** The functions for roles. The names of those that only administrators can use say so. */
const offeredFunctions = (w: World) =>
  grantedFunctions(w).map((one) =>
    adminFunctions.includes(one.id) ? { ...one, name: `${one.name}（限团队管理员）` } : one,
  )

/**
 * The role with fullRoleId has every function marked with 1, whatever its functionIds say. For
 * other roles, a missing list counts as empty and gives 0.
 */
const markedFunctions = (all: MenuRow[], role: Doc): RoleFunctions[] =>
  groupBy(all, ({ typeName }) => typeName).map((group) => ({
    typeName: group[0]!.typeName,
    dataList: group.map(({ id, name }) => ({
      fkFunctionName: name,
      pitchTag: Number(role.id === fullRoleId || Boolean(role.functionIds?.includes(id))),
    })),
  }))

serve(mobileApi, {
  /** The functions for roles, by group. The size of a page counts functions, not groups. */
  listOptionFunction(query, w) {
    const all = offeredFunctions(w)
    // The page is cut before grouping, so a group can continue on the next page under the same
    // name. With groups of 8 and 5 functions and a page size of 10, the first page shows 8 and 2,
    // the second the other 3.
    const groups = groupBy(rowsOnPage(all, query), ({ typeName }) => typeName).map((group): FunctionOptions => ({
      name: group[0]!.typeName,
      list: group.map(({ id, name }) => ({ fkFunctionId: id, fkFunctionName: name })),
    }))
    return reply(groups, { recordCount: all.length })
  },
})

serve(roleShiftApi, {
  listRole({ fkEnterpriseId, ...query }, own) {
    const w = worldIn(own, fkEnterpriseId)
    // Worked out once, since each role on the page is marked against the same list.
    const all = offeredFunctions(w)
    return page(select('Role', query, w), query, (role): Role => ({
      id: role.id,
      revision: role.revision,
      name: role.name,
      memo: role.memo,
      status: Number(role.status ?? 1),
      ...(role.id !== fullRoleId && { builtIn: 1 }),
      personList: roleHolders(w, role).map(({ name }) => ({ fkEmpName: name })),
      functionList: markedFunctions(all, role),
    }))
  },
  listOptionRole: (query, w) => page(select('Role', query, w), query, ({ id, name }) => ({ id, name })),
  detailRole({ reqId }, w) {
    const role = w.need('Role', reqId)
    return {
      roleObj: role,
      roleFunctionList: (role.functionIds ?? []).map((fkFunctionId: string) => ({ fkFunctionId })),
      roleEmpList: roleHolders(w, role).map(({ id }) => ({ fkEmpId: id })),
    }
  },
  getDetailSelectRole({ reqId }, w) {
    const { roleIds, revision } = worldOfRecord(w, reqId).need('EnterpriseEmp', reqId)
    return { roleIds, revision }
  },
  reSelectRole({ id, roleIds }, w) {
    // The right is checked in the team of the member's record, which need not be the caller's own.
    // That is why this method is not among those served through asAdmin below.
    const there = asAdmin(worldOfRecord(w, id))
    const [before, now] = [there.need('EnterpriseEmp', id).roleIds, wholeSet(roleIds)]
    // Refuses only if the member had no role and gets none. Taking away the last role is allowed:
    // with one role before and an empty list now, the joined list still has one entry.
    if (![...before, ...now].length) refuse('请选择人员角色')
    there.put('EnterpriseEmp', id, { roleIds: now, heirId: '' })
    checkAdminRemains(there)
  },
})
serveTo(asAdmin, roleShiftApi, {
  saveRole: ({ name, memo }, w) => add('Role')({ name, memo }, w),
  editRole({ id, name, memo, status }, w) {
    // Holders matter only if the status sent takes the role out of use; a new name or memo is
    // accepted however many people have the role.
    const people = inUse({ status }) ? 0 : roleHolders(w, w.need('Role', id)).length
    if (people) refuse(`还有${people}人使用该角色，请先为他们调整角色`)
    return edit('Role')({ id, name, memo, status }, w)
  },
  /** Functions that the operator has taken from the team stay in the role, since the form can't show them. */
  addRoleFunction({ fkRoleId, fkFunctionIdList }, w) {
    const shown = grantedFunctions(w).map(({ id }): string => id)
    // If the role has 1, 2 and 9 while the team is granted 1, 2 and 3, then 9 is hidden and kept.
    // Function 2 was on the form, so leaving it out there removes it.
    const hidden = wholeSet(w.need('Role', fkRoleId).functionIds ?? []).filter((id) => !shown.includes(id))
    w.put('Role', fkRoleId, { functionIds: wholeSet([...chosenFunctions(fkFunctionIdList), ...hidden]) })
  },
  addRoleEmp({ fkRoleId, fkEmpIdList }, w) {
    // The list is complete, so members missing from it lose the role. An empty list for the role
    // of administrators would leave no holder, which the check after it refuses.
    setHolders(w, 'roleIds', w.need('Role', fkRoleId).id, wholeSet(fkEmpIdList))
    checkAdminRemains(w)
  },
})
