import { inUse } from '../kernel/kind'
import { sessionsIn } from '../kernel/session'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { endKeys, keepKeys } from './doors'
import { passOn } from './history'
import { notify } from './messages'
import { teamsOf } from './people'

/* Joining and leaving a team, whether the users do it themselves or others. */

/** Gives a user access to a team. Users of another team stay there until they switch. */
function admit(root: Records, team: string, user: Doc) {
  root.add('Membership', { fkUserId: user.id, team })
  if (!root.need('User', user.id).fkEnterpriseId) root.put('User', user.id, { fkEnterpriseId: team })
}

/**
 * Ends a user's access to a team, and signs them out wherever it is open: otherwise they would save the data on their
 * screen in their next team. The session `here` stays, since that app already knows. Users without another team aren't
 * signed out: they can save nothing, and any team could keep signing them out.
 */
function shutOut(root: Records, team: string, userId: string, here?: string) {
  const open = sessionsIn(root, userId, team).filter(({ id }) => id !== here)
  for (const link of root.by('Membership', 'fkUserId', userId))
    if (link.team === team) root.remove('Membership', link.id)
  const [next] = teamsOf(root, userId)
  if (next) for (const { id } of open) root.remove('Session', id)
  if (root.get('User', userId)?.fkEnterpriseId === team) root.put('User', userId, { fkEnterpriseId: next?.id ?? '' })
}

/**
 * Makes a user a member of a team. Returning members get their former record, to which their work refers, but not their
 * former rights.
 */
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
 * Ends a membership with its rights and keys. The record stays, since others refer to it, and is reused if the member
 * returns. Members who leave by themselves stay signed in `here`.
 */
export function dismiss(root: Records, team: string, member: Doc, here?: string) {
  const there = root.of(team)
  endKeys(there, member)
  shutOut(root, team, member.fkUserId, here)
  there.put('EnterpriseEmp', member.id, { status: 0, leaveDate: root.today, fkUserId: '', adminFlag: 0 })
}

/** Gives a member's record to the user with another phone number, including the keys. */
export function changeLogin(w: World, member: Doc, heir: Doc) {
  keepKeys(w, member, heir.phone)
  shutOut(w.root, w.team, member.fkUserId)
  w.put('EnterpriseEmp', member.id, { fkUserId: heir.id })
  admit(w.root, w.team, heir)
}

/** Dissolves a team: ends all memberships and refuses waiting applications. */
export function dissolve(root: Records, team: string, here?: string) {
  const there = root.of(team)
  for (const member of there.all('EnterpriseEmp').filter(inUse)) dismiss(root, team, member, here)
  for (const { id } of there.by('AuditApply', 'status', 1)) there.put('AuditApply', id, { status: -1 })
  root.put('Enterprise', team, { status: 0 })
}
