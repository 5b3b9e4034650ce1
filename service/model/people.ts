import dayjs from 'dayjs'
import { areas } from '../kernel/areas'
import { inUse } from '../kernel/kind'
import { signOut } from '../kernel/session'
import type { Doc } from '../kernel/store'
import { refuse, type Records, type World } from '../kernel/world'
import { groups } from './menu'
import { notify } from './messages'

/** The role that has every function of its team; the service knows it by its id. */
export const everything = '1619294126525792260'

/**
 * User (phone, password) → EnterpriseEmp (membership in a team) → Enterprise (the team). Users, teams and functions
 * belong to no team and lie in `root`; memberships and roles in their team. A user's current team is `fkEnterpriseId`.
 */
export const teamOf = (w: World): Doc | undefined => w.root.get('Enterprise', w.team)

/** A team that people can still join or change. */
export function existingTeam(root: Records, id: unknown): Doc {
  const team = root.get('Enterprise', id)
  return team && inUse(team) ? team : refuse('团队不存在或已解散')
}

/** Whoever works in another team goes on there until they change. */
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
  if (!root.need('User', user.id).fkEnterpriseId) root.put('User', user.id, { fkEnterpriseId: team })
  const name = root.get('Enterprise', team)?.fullName ?? '团队'
  notify(root.of(team), member.id, { source: 1, header: '欢迎加入', message: `您已加入${name}` })
  return member
}

/** The record stays, since others name it; it no longer is the user's, who may come back as a new member. */
export function leave(root: Records, team: string, member: Doc) {
  root.of(team).put('EnterpriseEmp', member.id, { status: 0, leaveDate: root.today, fkUserId: '', adminFlag: 0 })
  const link = root.by('Membership', 'fkUserId', member.fkUserId).find((entry) => entry.team === team)
  if (link) root.remove('Membership', link.id)
  if (root.get('User', member.fkUserId)?.fkEnterpriseId !== team) return
  root.put('User', member.fkUserId, { fkEnterpriseId: teamsOf(root, member.fkUserId)[0]?.id ?? '' })
}

/**
 * Everybody is out, and whoever waited to be let in is refused. Those who were at work there sign in anew: what stands on
 * their screens would else be saved in another of their teams.
 */
export function dissolve(root: Records, team: string, founder: Doc) {
  const there = root.of(team)
  for (const member of there.all('EnterpriseEmp')) {
    const user = root.get('User', member.fkUserId)
    if (!user) continue
    leave(root, team, member)
    if (user.fkEnterpriseId === team && user.id !== founder.id) signOut(root, user.id)
  }
  for (const { id } of there.by('AuditApply', 'status', 1)) there.put('AuditApply', id, { status: -1 })
  root.put('Enterprise', team, { status: 0 })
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
    .sort((a, b) => groups.indexOf(a.typeName) - groups.indexOf(b.typeName))
}

/** The menu's rows stand in the areas; records made from them carry the ids that roles and teams name. */
export function syncFunctions(root: Records) {
  for (const row of areas.flatMap((area) => area.menu)) {
    const [known] = root.by('EnterpriseFunction', 'name', row.name)
    if (!known) root.add('EnterpriseFunction', row)
    else if (Object.entries(row).some(([key, value]) => known[key] !== value))
      root.put('EnterpriseFunction', known.id, row)
  }
}

/** The member's roles as one text. */
export const roleNames = (team: Records, { roleIds }: Doc) =>
  (roleIds as string[])
    .map((id) => (id === everything ? '管理员' : team.get('Role', id)?.name))
    .filter(Boolean)
    .join('、')

export const joinedFor = (w: World) =>
  w.member ? `${dayjs(w.today).diff(w.member.joinDate ?? w.today, 'day') + 1}天` : ''
