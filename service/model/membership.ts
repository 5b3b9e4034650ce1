import { repairStates } from '../../src/records/repair'
import { monthEnd } from '../../src/records/term'
import { inUse } from '../kernel/kind'
import { userWithPhone } from '../kernel/passwords'
import { sessionsIn } from '../kernel/session'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { endMemberKeys, moveMemberKeys } from './doors'
import { asOf, changeFromToday } from './history'
import { deleteMessages, notify } from './messages'
import { teamsOf } from './people'

/* Joining and leaving a team, whether the users do it themselves or others. */

/** Whether a member has no access yet, since it isn't proved that their phone number is theirs. */
export const awaitsAccess = (member?: Doc) => Boolean(member && inUse(member) && !member.fkUserId)

/** Whether a member had left before a month, as it was known at its end. `month` may also be its first day. */
export function hadLeft(member: Doc, month: string) {
  const { leaveDate } = asOf(member, monthEnd(month))
  return Boolean(leaveDate) && leaveDate < month
}

/** Accepts a user's waiting application, since they have become a member, in whichever way. */
function acceptApplications(team: Records, userId: string, { fkCompanyId, roleIds }: Doc) {
  for (const { id } of team.by('AuditApply', 'fkUserId', userId).filter(({ status }) => Number(status) === 1)) {
    team.put('AuditApply', id, { status: 2, fkCompanyId, roleIds })
    deleteMessages(team, id)
  }
}

/**
 * Gives the user with a member's phone number access to the team. Users of another team stay there until they switch.
 *
 * If somebody else in this team has had the number, they may know the account's password. So the member waits until a
 * code is used that was sent to the number since.
 */
function admit(root: Records, team: string, member: Doc): Doc {
  const there = root.of(team)
  const user = userWithPhone(root, member.mobile)
  if (user) acceptApplications(there, user.id, member)
  const mayKnow = ({ id, formerPhones }: Doc) =>
    id !== member.id && formerPhones?.[member.mobile] > (user?.provedBy ?? '')
  if (!user || there.all('EnterpriseEmp').some(mayKnow)) return member
  root.add('Membership', { fkUserId: user.id, team })
  if (!user.fkEnterpriseId) root.put('User', user.id, { fkEnterpriseId: team })
  moveMemberKeys(there, member, user.phone)
  return there.put('EnterpriseEmp', member.id, { fkUserId: user.id })
}

/** Notes that a user has got a code at their phone number, and gives access to the members who wait for that. */
export function provePhone(root: Records, { id, phone }: Doc, code: string) {
  root.put('User', id, { provedBy: code })
  for (const team of root.all('Enterprise'))
    for (const member of root.of(team.id).by('EnterpriseEmp', 'mobile', phone).filter(awaitsAccess))
      admit(root, team.id, member)
}

/**
 * Ends a member's access to a team, and signs them out wherever it is open: otherwise they would save the data on their
 * screen in their next team. The session `here` stays, since that app already knows. Users without another team aren't
 * signed out: they can save nothing, and any team could keep signing them out. Sessions that stay leave the team, too, so
 * that they don't return to it by themselves when it takes the user in again.
 *
 * The member's record keeps the phone number, with an id that is higher than those of all codes sent until now.
 */
function shutOut(root: Records, team: string, member: Doc, here?: string) {
  const { id: memberId, fkUserId: userId, formerPhones } = member
  const user = root.get('User', userId)
  if (!user) return
  const open = sessionsIn(root, userId, team)
  for (const link of root.by('Membership', 'fkUserId', userId))
    if (link.team === team) root.remove('Membership', link.id)
  const [next] = teamsOf(root, userId)
  for (const { id } of open)
    if (next && id !== here) root.remove('Session', id)
    else root.put('Session', id, { fkEnterpriseId: next?.id ?? '' })
  if (user.fkEnterpriseId === team) root.put('User', userId, { fkEnterpriseId: next?.id ?? '' })
  const phones = { ...formerPhones, [user.phone]: root.store.nextId() }
  root.of(team).put('EnterpriseEmp', memberId, { fkUserId: '', formerPhones: phones })
  renewFormerPhones(root, team, member.name, user)
}

/**
 * Renews `formerPhones` in the teams that a user has left before, since they may have set a new password in the
 * meantime and give their number back only now. Leaves out dissolved teams to which they would return.
 */
function renewFormerPhones(root: Records, left: string, name: string, { id: userId, phone }: Doc) {
  const current = [left, ...teamsOf(root, userId).map(({ id }) => id)]
  const returns = (team: Doc) =>
    !inUse(team) &&
    returningMembers(root, team).some(({ id }) => root.of(team.id).get('EnterpriseEmp', id)?.mobile === phone)
  for (const team of root.all('Enterprise')) {
    const there = root.of(team.id)
    const holders = there.all('EnterpriseEmp').filter(({ formerPhones }) => formerPhones?.[phone])
    if (!holders.length || current.includes(team.id) || returns(team)) continue
    // only their own record if it is known, since the number's earlier holders there would keep them from returning
    const own = holders.filter((one) => one.name === name)
    for (const { id, formerPhones } of own.length ? own : holders)
      there.put('EnterpriseEmp', id, { formerPhones: { ...formerPhones, [phone]: root.store.nextId() } })
  }
}

/**
 * Makes a user a member of a team. Returning members, known by phone number and name, get their former record, to which
 * their work refers, but not their former rights.
 */
export function joinTeam(root: Records, user: Doc, team: string, fields: object = {}): Doc {
  const there = root.of(team)
  const position: Record<string, unknown> = {
    status: 1,
    roleIds: [],
    name: user.name,
    mobile: user.phone,
    joinDate: root.today,
    ...fields,
  }
  const former = there
    .by('EnterpriseEmp', 'mobile', user.phone)
    .find((member) => !inUse(member) && member.name === position.name)
  if (former) {
    const { joinDate, fkCompanyId = former.fkCompanyId, departmentId = former.departmentId } = position
    changeFromToday(there, 'EnterpriseEmp', former.id, { joinDate, fkCompanyId, departmentId, leaveDate: '' })
  }
  const member = former
    ? there.put('EnterpriseEmp', former.id, { ...position, heirId: '' })
    : there.add('EnterpriseEmp', position)
  const name = root.get('Enterprise', team)?.fullName ?? '团队'
  notify(there, member.id, { source: 1, header: '欢迎加入', message: `您已加入${name}` })
  return admit(root, team, member)
}

/**
 * Ends a membership with its rights and keys. The record stays, since others refer to it, and is reused if the member
 * returns. Members who leave by themselves stay signed in `here`.
 */
export function endMembership(root: Records, team: string, member: Doc, here?: string) {
  const there = root.of(team)
  // keys issued before they joined may have another name; without an account, the number may be a stranger's by now
  if (member.fkUserId) moveMemberKeys(there, { ...member, name: undefined }, member.mobile)
  endMemberKeys(there, member)
  shutOut(root, team, member, here)
  there.put('EnterpriseEmp', member.id, { status: 0, leaveDate: root.today, adminFlag: 0 })
}

/** Gives a member's record to the user with another phone number, including the keys. */
export function changeLogin(w: World, member: Doc, user: Doc) {
  shutOut(w.root, w.team, member)
  // whoever reported a repair calls the repairer, whose former number a colleague may get
  for (const { id, status } of w.by('RentRepairReport', 'maintenancePhone', member.mobile))
    if (status === repairStates.assigned) w.put('RentRepairReport', id, { maintenancePhone: user.phone })
  admit(w.root, w.team, w.put('EnterpriseEmp', member.id, { mobile: user.phone }))
}

/** A membership that ended with its team. */
interface EndedMembership {
  id: string
  fkUserId: string
  adminFlag?: number
}

/** Dissolves a team: ends all memberships and refuses waiting applications. `reopenTeam` reverses it. */
export function dissolveTeam(root: Records, team: string, here?: string) {
  const there = root.of(team)
  const members = there.all('EnterpriseEmp').filter(inUse)
  for (const member of members) endMembership(root, team, member, here)
  for (const { id } of there.by('AuditApply', 'status', 1)) there.put('AuditApply', id, { status: -1 })
  const ended = members.map(({ id, fkUserId, adminFlag }): EndedMembership => ({ id, fkUserId, adminFlag }))
  root.put('Enterprise', team, { status: 0, ended })
}

/** Restores a membership that ended with its team, unless its phone number is no longer that of the account. */
function readmit(root: Records, team: string, { id, fkUserId, adminFlag }: EndedMembership) {
  const there = root.of(team)
  const user = root.get('User', fkUserId)
  if (user && user.phone !== there.need('EnterpriseEmp', id).mobile) return
  admit(root, team, there.put('EnterpriseEmp', id, { status: 1, leaveDate: '', adminFlag }))
}

/** The memberships that return when a dissolved team is reopened. */
function returningMembers(root: Records, { id: team, fkUserId, ended }: Doc): EndedMembership[] {
  // teams that were dissolved before their members were stored have only their founder, who was the first member
  const founder = () =>
    root
      .of(team)
      .by('EnterpriseEmp', 'mobile', root.need('User', fkUserId).phone)
      .slice(0, 1)
      .map(({ id }): EndedMembership => ({ id, fkUserId, adminFlag: 1 }))
  return ended ?? founder()
}

/** Reopens a dissolved team for those who were members at that moment, with their roles and rights. */
export function reopenTeam(root: Records, team: Doc) {
  for (const one of returningMembers(root, team)) readmit(root, team.id, one)
  root.put('Enterprise', team.id, { status: 1, ended: undefined })
}
