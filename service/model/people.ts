import dayjs from 'dayjs'
import { areas } from '../kernel/areas'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'

/** The role that has every function of its team; the service knows it by its id. */
export const everything = '1619294126525792260'

/**
 * User (phone, password) → EnterpriseEmp (membership in a team) → Enterprise (the team). Users, teams and functions
 * belong to no team and lie in `root`; memberships and roles in their team. A user's current team is `fkEnterpriseId`.
 */
export const teamOf = (w: World): Doc | undefined => w.root.get('Enterprise', w.team)

export function join(root: Records, user: Doc, team: string, fields: object = {}): Doc {
  const member = root.of(team).add('EnterpriseEmp', {
    status: 1,
    roleIds: [],
    fkUserId: user.id,
    name: user.name,
    mobile: user.phone,
    joinDate: root.today,
    ...fields,
  })
  root.add('Membership', { fkUserId: user.id, team })
  root.put('User', user.id, { fkEnterpriseId: team })
  return member
}

export const teamsOf = (root: Records, userId: string) =>
  root.by('Membership', 'fkUserId', userId).flatMap(({ team }) => root.get('Enterprise', team) ?? [])

export const isAdmin = (w: World) => Boolean(w.member?.adminFlag)
export const isOperator = (w: World) => w.root.by('DeviceAdmin', 'mobile', w.user.phone).length > 0

/** The menu of a member: the functions of their roles, as far as their team was granted them. */
export function functionsOf(w: World): Doc[] {
  const granted: string[] | undefined = teamOf(w)?.functionIds
  const roles: string[] = w.member?.roleIds ?? []
  const own = new Set(roles.flatMap((id) => w.get('Role', id)?.functionIds ?? []))
  return w.root
    .all('EnterpriseFunction')
    .filter(({ id }) => (roles.includes(everything) || own.has(id)) && (!granted || granted.includes(id)))
}

/** The menu's rows stand in the areas; records made from them carry the ids that roles and teams name. */
export function syncFunctions(root: Records) {
  for (const row of areas.flatMap((area) => area.menu)) {
    const known = root.by('EnterpriseFunction', 'name', row.name).find((doc) => doc.typeName === row.typeName)
    if (!known) root.add('EnterpriseFunction', row)
    else if (known.icon !== row.icon || known.wxUrl !== row.wxUrl) root.put('EnterpriseFunction', known.id, row)
  }
}

export const joinedFor = (w: World) => `${dayjs(w.today).diff(w.member?.joinDate ?? w.today, 'day') + 1}天`
