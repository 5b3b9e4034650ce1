import { inUse } from '../kernel/kind'
import { sessionsIn } from '../kernel/session'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { endKeys, keepKeys } from './doors'
import { passOn } from './history'
import { notify } from './messages'
import { teamsOf } from './people'

/* How people come into a team and leave it, by themselves or not. */

/** The login leads into the team. Whoever works in another one goes on there until they change. */
function admit(root: Records, team: string, user: Doc) {
  root.add('Membership', { fkUserId: user.id, team })
  if (!root.need('User', user.id).fkEnterpriseId) root.put('User', user.id, { fkEnterpriseId: team })
}

/**
 * The login no longer leads there. Wherever the user has the team open they sign in anew: in the one where they go on, they
 * would save what still stands on their screen. Only `here` the app knows that they go on. Who has no other team can save
 * nothing, and any team could keep signing them out.
 */
function shutOut(root: Records, team: string, userId: string, here?: string) {
  const open = sessionsIn(root, userId, team).filter(({ id }) => id !== here)
  for (const link of root.by('Membership', 'fkUserId', userId))
    if (link.team === team) root.remove('Membership', link.id)
  const [next] = teamsOf(root, userId)
  if (next) for (const { id } of open) root.remove('Session', id)
  if (root.get('User', userId)?.fkEnterpriseId === team) root.put('User', userId, { fkEnterpriseId: next?.id ?? '' })
}

/** Whoever comes back takes up their former record, which their work names, but not what they were allowed. */
export function join(root: Records, user: Doc, team: string, fields: object = {}): Doc {
  const there = root.of(team)
  const position: Record<string, unknown> = {
    status: 1,
    roleIds: [],
    fkUserId: user.id,
    name: user.name,
    mobile: user.phone,
    joinDate: root.today,
    ...fields,
  }
  const former = there.by('EnterpriseEmp', 'mobile', user.phone).findLast((member) => !inUse(member))
  if (former) {
    const { joinDate, fkCompanyId = former.fkCompanyId } = position
    passOn(there, 'EnterpriseEmp', former.id, { joinDate, fkCompanyId, leaveDate: '' })
  }
  const member = former
    ? there.put('EnterpriseEmp', former.id, { ...position, heirId: '' })
    : there.add('EnterpriseEmp', position)
  admit(root, team, user)
  const name = root.get('Enterprise', team)?.fullName ?? '团队'
  notify(there, member.id, { source: 1, header: '欢迎加入', message: `您已加入${name}` })
  return member
}

/**
 * The record stays, since others name it, and waits for its owner to come back. What they had as a member ends. Who leaves
 * by themselves does so `here`, with this login.
 */
export function dismiss(root: Records, team: string, member: Doc, here?: string) {
  const there = root.of(team)
  endKeys(there, member)
  shutOut(root, team, member.fkUserId, here)
  there.put('EnterpriseEmp', member.id, { status: 0, leaveDate: root.today, fkUserId: '', adminFlag: 0 })
}

/** From now on the member is whoever has another number. Keys go with the membership. */
export function changeLogin(w: World, member: Doc, heir: Doc) {
  keepKeys(w, member, heir.phone)
  shutOut(w.root, w.team, member.fkUserId)
  w.put('EnterpriseEmp', member.id, { fkUserId: heir.id })
  admit(w.root, w.team, heir)
}

/** Everybody is out, and whoever waited to be let in is refused. */
export function dissolve(root: Records, team: string, here?: string) {
  const there = root.of(team)
  for (const member of there.all('EnterpriseEmp').filter(inUse)) dismiss(root, team, member, here)
  for (const { id } of there.by('AuditApply', 'status', 1)) there.put('AuditApply', id, { status: -1 })
  root.put('Enterprise', team, { status: 0 })
}
