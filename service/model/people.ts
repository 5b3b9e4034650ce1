import type { Right } from '../../src/records/account'
import { fullRoleId } from '../../src/records/role'
import { areas, type MenuRow } from '../kernel/areas'
import { inUse, isGiven, wholeSet } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { cachedForRequest, refuse, World, type Records } from '../kernel/world'
import { menuGroups, type FunctionId } from './menu'

/**
 * The team of a world. A `User` (phone, password) has memberships (`EnterpriseEmp`) in teams (`Enterprise`);
 * `fkEnterpriseId` is the current one. Users and teams belong to no team and are in `root`; memberships and roles are
 * in their team.
 */
export const teamOf = (w: World): Doc | undefined => w.root.get('Enterprise', w.team)

/** Returns a team; refuses if it was dissolved. */
export function existingTeam(root: Records, id: unknown): Doc {
  const team = root.get('Enterprise', id)
  return team && inUse(team) ? team : refuse('团队不存在或已解散')
}

export const teamsOf = (root: Records, userId: string) =>
  root.by('Membership', 'fkUserId', userId).flatMap(({ team }) => root.get('Enterprise', team) ?? [])

/** The phone number of the only colleague with this name. */
export function colleaguePhone(w: World, name: string): string {
  const [member, another] = w.by('EnterpriseEmp', 'name', name).filter(inUse)
  return (!another && member?.mobile) || ''
}

export const isAdmin = (w: World) => Boolean(w.member?.adminFlag)
export const isOperator = (w: World) => w.root.by('DeviceAdmin', 'mobile', w.user.phone).length > 0

export const adminsOf = (team: Records) => team.by('EnterpriseEmp', 'adminFlag', 1).filter(inUse)

/** Returns the world for administrators of the team, and refuses others. */
export const asAdmin = (w: World): World => (isAdmin(w) ? w : refuse('只有团队管理员可以操作'))

/** Returns the world for operators of the service, and refuses others. */
export const asOperator = (w: World): World => (isOperator(w) ? w : refuse('没有操作权限'))

/** Returns the user's world in another of their teams, which the contact book leads to. */
export function worldIn(w: World, team: unknown): World {
  if (!isGiven(team) || String(team) === w.team) return w
  const there = w.root.of(String(team))
  const member = there.by('EnterpriseEmp', 'fkUserId', w.user.id).find(inUse) ?? refuse('您不是该团队的成员')
  return new World(w.root, w.user, member, there.team)
}
export const worldOfRecord = (w: World, id: unknown) => worldIn(w, w.store.place(String(id))?.team)

const menuPlace = ({ typeName }: MenuRow) => (menuGroups as readonly string[]).indexOf(typeName)
/** All functions, in the order of the menu. */
export const allFunctions = () =>
  areas.flatMap(({ menu }) => menu as MenuRow<FunctionId>[]).sort((a, b) => menuPlace(a) - menuPlace(b))

/** Functions that all operators of the service have, and nobody else. */
const operatorFunctions: FunctionId[] = ['公司转团队']
export const roleFunctions = () => allFunctions().filter(({ id }) => !operatorFunctions.includes(id))

/** The functions for roles that the team was granted. */
export function grantedFunctions(w: World) {
  const granted: string[] | undefined = teamOf(w)?.functionIds
  return roleFunctions().filter(({ id }) => !granted || granted.includes(id))
}

/**
 * Reads a choice of functions. Refuses unknown ones, which a form from an earlier version may send, since they would be
 * lost.
 */
export function chosenFunctions(sent: unknown): string[] {
  const [chosen, known] = [wholeSet(sent), new Set<string>(allFunctions().map(({ id }) => id))]
  return chosen.every((id) => known.has(id)) ? chosen : refuse('系统功能已更新，请刷新后重试')
}

/** The roles of a member, without deleted ones. */
const rolesOf = (team: Records, { roleIds }: Doc): Doc[] =>
  (roleIds as string[]).flatMap((id) => team.get('Role', id) ?? []).filter(inUse)

/** Functions that give rights. All administrators have them, and nobody else, since others could save nothing there. */
export const adminFunctions: FunctionId[] = ['账号管理', '人员审核', '角色管理', '管理员管理', '流程配置']

/** The menu of a member: the functions of their roles, and those of administrators and operators. */
export function functionsOf(w: World) {
  const roles = w.member ? rolesOf(w, w.member) : []
  const own = new Set(roles.flatMap(({ functionIds }) => functionIds ?? []))
  const all = roles.some((role) => role.id === fullRoleId)
  // messages send administrators to 人员管理
  if (isAdmin(w)) own.add('人员管理')
  const ofTeam = grantedFunctions(w).filter(({ id }) => (adminFunctions.includes(id) ? isAdmin(w) : all || own.has(id)))
  const others = w.member && isOperator(w) ? allFunctions().filter(({ id }) => operatorFunctions.includes(id)) : []
  return [...ofTeam, ...others]
}

/** Unlike `may`, only by their roles: administrators don't have all. */
export const hasFunction = (team: Records, member: Doc, ...functions: FunctionId[]) =>
  rolesOf(team, member).some(
    (role) => role.id === fullRoleId || functions.some((one) => role.functionIds?.includes(one)),
  )

/**
 * The world for daily jobs: without a member, so that whoever comes first doesn't count as their author, and is
 * notified like all others.
 */
export const serviceWorld = ({ root, user, team }: Pick<World, 'root' | 'user' | 'team'>) =>
  new World(root, user, { id: '', createTime: '', roleIds: [] }, team)

export const roleNames = (team: Records, member: Doc) =>
  rolesOf(team, member)
    .map(({ name }) => name)
    .join('、')

/** Whether the user has one of these functions. Administrators have all. */
export const may = (w: World, ...functions: FunctionId[]) =>
  isAdmin(w) || functionsOf(w).some(({ id }) => functions.includes(id))

/** Functions that give no rights to the rest of their menu group. */
const standaloneFunctions: FunctionId[] = [
  ...(['报事报修', '我的报修', '报修登记', '维修管理', '装修管理', '房源面积'] as const),
  ...(['项目管理', '科目管理', '外部联系人'] as const),
]

const userGroups = cachedForRequest(
  (w) => new Set(functionsOf(w).flatMap(({ id, typeName }) => (standaloneFunctions.includes(id) ? [] : typeName))),
)
/** Whether the user has any function of these groups of the menu. */
export const worksIn = (w: World, ...some: (typeof menuGroups)[number][]) =>
  isAdmin(w) || some.some((group) => userGroups(w).has(group))

/**
 * Replaces members who have left by the colleagues who took over from them. Members who left with a role have no
 * successor: they had handed over an earlier job, but not their last one.
 */
export function membersOrSuccessors(w: Records, empIds: string[]): string[] {
  const asked = new Set(empIds)
  // successors may have left, too, even after handing over to each other
  for (const id of asked) {
    const member = w.get('EnterpriseEmp', id)
    if (member?.heirId && !inUse(member) && !member.roleIds.length) asked.add(member.heirId)
  }
  const members = [...asked].flatMap((id) => w.get('EnterpriseEmp', id) ?? [])
  return members.filter(inUse).map(({ id }) => id)
}

/**
 * Whether one of these processes, or any, names the user as auditor or to be notified. Former versions count too, since
 * documents under way keep their levels, unless only the `newest` are asked for.
 */
const isNamedAs =
  (as: 'empIds' | 'ccIds', newest = false) =>
  (w: World, ...some: number[]) =>
    w
      .all('RentProcess')
      .filter(({ processId }) => !some.length || some.includes(processId))
      .filter(({ id, processId }) => !newest || w.by('RentProcess', 'processId', processId).at(-1)!.id === id)
      .flatMap(({ levels }) => levels as { empIds: string[]; ccIds?: string[] }[])
      .some((level) => membersOrSuccessors(w, level[as] ?? []).includes(w.member!.id))
export const isApprover = isNamedAs('empIds')
export const isNotified = isNamedAs('ccIds')
export const isCurrentApprover = isNamedAs('empIds', true)
export const isCurrentlyNotified = isNamedAs('ccIds', true)

// The groups for `serveTo`. Each includes all functions whose pages need what it opens, so that a page works completely
// for users who have only that function. For a single page, use `may(w, '通知管理')`. Endpoints for users who may only read
// must not write.

/** May change the base data: companies, accounts, subjects. */
export const keepsBase = (w: World) => worksIn(w, '基础资料')

/** May change the team's own words. */
export const keepsWords = (w: World) => keepsBase(w) || may(w, '数据配置', '通知管理', '外部联系人')

/** May change rooms, reservations, contracts and all that belongs to them. */
export const letsRooms = (w: World) => worksIn(w, '房源', '合约')

/** May handle repairs and decorations. */
export const mends = (w: World) => letsRooms(w) || may(w, '报事报修', '维修管理', '装修管理')

const deskGroups = ['审核', '收付款', '复核'] as const

/** May decide on bills and payments that wait for them, by role or because a process names them. */
export const decides = (w: World) => worksIn(w, ...deskGroups) || isApprover(w)

/** May create, settle and pay bills. */
export const handlesBills = (w: World) => worksIn(w, '合约', '账单与资金') || decides(w)

/** May enter loans, their repayments and their end. */
export const keepsLoans = (w: World) => may(w, '借还款', '借款支付退回', '借款收款退回')

/** May change tenants and owners. */
export const keepsPeople = (w: World) => letsRooms(w) || worksIn(w, '客户')

/** May enter follow-ups with clients, and handle visits. */
export const followsClients = (w: World) => keepsPeople(w) || handlesBills(w) || may(w, '统计面板')

/**
 * May change the account to which an owner is paid: members who manage owners or pay them. Those who let rooms can only
 * enter it for a new owner.
 */
export const keepsPayees = (w: World) =>
  may(w, '业主管理', '交房租', '业主应付', '业主租金汇总', '业主押金汇总', '业主结算汇总')

/** May add persons with a bank account. Those that others add in a form have none. */
export const addsPayees = (w: World) =>
  letsRooms(w) || handlesBills(w) || keepsBase(w) || may(w, '股东管理', '股东名单')

/** May give an owner's contract to another owner. */
export const keepsOwners = (w: World) => keepsPayees(w) || may(w, '业主合约')

/** May read confidential data of owners and tenants: identity numbers, addresses, bank accounts. */
export const seesPapers = cachedForRequest(
  (w) =>
    keepsOwners(w) ||
    may(w, '出租房源', '业主房源', '预定管理', '新增出租房源', '新增业主房源', '出租合约', '租客管理') ||
    may(w, '批量锁定', '收房租', '租客应收', '客户分析', '统计面板'),
)

/** May change the papers of contracts. This includes seeing them, since the form would otherwise save them as empty. */
export const keepsPapers = (w: World) => letsRooms(w) && seesPapers(w)

/**
 * May read the account to which an owner is paid, including those who approve, book and review payments or are
 * notified of them.
 */
export const seesPayees = cachedForRequest(
  (w) =>
    seesPapers(w) ||
    may(w, '交物业费', '物业费明细', '批量汇总', '账单审核', '账单详情', '汇总审核', '汇总付款审核', '汇总单审核') ||
    may(w, '汇总支付审核', '发起支付', '租金记账', '押金记账', '物业费记账', '结算单记账') ||
    may(w, '系统流水付款', '系统流水复核', '业主结算审核', '业主结算付款', '业主结算复核', '业主结算修改') ||
    isCurrentApprover(w) ||
    isCurrentlyNotified(w),
)

/**
 * May read the account to which a tenant is refunded, including those who correct, approve, pay and review settlements.
 */
export const seesRefunds = cachedForRequest(
  (w) =>
    seesPapers(w) ||
    may(w, '租客结算修改', '租客结算审核', '租客结算付款', '租客结算复核', '租客结算汇总') ||
    may(w, '批量汇总', '汇总审核', '汇总付款审核', '汇总单审核', '汇总支付审核', '发起支付', '结算单记账') ||
    may(w, '账单审核', '账单详情') ||
    isCurrentApprover(w) ||
    isCurrentlyNotified(w),
)

/** May see balances, income and costs of the companies. */
export const seesMoney = (w: World) =>
  worksIn(w, '账单与资金', '流水', '财务报表', '经营统计', ...deskGroups) || may(w, '删除流水')

/** May see single contracts and bills: everybody except members with office functions only. */
export const seesDeals = (w: World) =>
  worksIn(w, '房源', '客户', '发票') || seesMoney(w) || handlesBills(w) || isNotified(w)

/** The rights that the app asks for, since it offers only what the user may do. */
const rights: Record<Right, (w: World) => boolean> = {
  letsRooms,
  mends,
  handlesBills,
  seesMoney,
  keepsBase,
  keepsOwners,
  keepsPayees,
  seesPapers,
  locksContracts: (w) => may(w, '批量锁定'),
  keepsWords,
  keepsStaff: (w) => may(w, '人员管理'),
  keepsDepartments: (w) => may(w, '部门管理', '人员管理'),
  givesRights: isAdmin,
}
export const rightsOf = (w: World) => (Object.keys(rights) as Right[]).filter((right) => rights[right](w))

/**
 * Returns the world for users with one of these functions, and refuses others. Functions that give rights are only for
 * administrators.
 */
export const asEntitled = (w: World, ...functions: FunctionId[]): World =>
  may(w, ...functions) ? w : refuse('您没有操作权限')
