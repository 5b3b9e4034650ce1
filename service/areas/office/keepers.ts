import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { keptKinds } from '../../../src/records/keeping'
import { repairStates } from '../../../src/records/repair'
import { sum } from '../../../src/utils/money'
import { useCode } from '../../kernel/codes'
import { inUse } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { handOverContract } from '../../model/contracts'
import { forwardRefusals } from '../../model/decisionNews'
import { changeFromToday } from '../../model/history'
import { keptRecordCounts } from '../../model/keepers'
import { awaitsAccess } from '../../model/membership'
import { notify } from '../../model/messages'
import { asAdmin, isAdmin, letsRooms, teamOf } from '../../model/people'

/** The members who handed over a record, the latest first, as long as they may get it back. */
const handedBy = (doc: Doc): string[] => doc.handedBy ?? []

/** Hands over a member's records of one kind, all or the `chosen` ones, and returns their number. */
function handRecords(
  w: World,
  { kind, field }: (typeof keptKinds)[number],
  from: Doc,
  to: Doc,
  trail: (doc: Doc) => string[],
  chosen = (_: Doc) => true,
) {
  const give = field === 'fkDefEmp' ? handOverContract : changeFromToday
  const records = w.by(kind, `${field}Id`, from.id).filter(chosen)
  for (const doc of records) {
    give(w, kind, doc.id, { [`${field}Id`]: to.id, [`${field}Name`]: to.name })
    w.put(kind, doc.id, { handedBy: trail(doc) })
  }
  return records.length
}

/**
 * Hands over a member's repairs under way, since whoever reported them calls the repairer's number, and returns their
 * number. With `steps`, returns only those that the receiver gave away that many hand-overs ago.
 */
function handRepairs(w: World, from: Doc, to: Doc, steps = 0) {
  // a former member's number may have passed to a colleague
  const isTaken = ({ id, mobile }: Doc) =>
    w.by('EnterpriseEmp', 'mobile', mobile).some((one) => inUse(one) && one.id !== id)
  if (isTaken(from) || isTaken(to)) return 0
  const handed = (doc: Doc): { id: string; name?: string }[] => doc.handedBy ?? []
  const repairs = w
    .by('RentRepairReport', 'maintenancePhone', from.mobile)
    .filter((doc) => doc.status === repairStates.assigned && (!steps || handed(doc)[steps - 1]?.id === to.id))
  for (const doc of repairs)
    w.put('RentRepairReport', doc.id, {
      maintenancePhone: to.mobile,
      maintenancePeople: steps ? handed(doc)[steps - 1]!.name : to.name,
      handedBy: steps ? handed(doc).slice(steps) : [{ id: from.id, name: doc.maintenancePeople }, ...handed(doc)],
    })
  return repairs.length
}

/** What was handed over, as texts for the receiver's message. */
const handedTexts = (records: number[], repairs: number, roles: string[]) => [
  roles.length && '权限',
  ...records.map((count, at) => count && `${count}${keptKinds[at]!.measure}${keptKinds[at]!.name}`),
  repairs && `${repairs}个处理中的报修`,
]

/** The colleagues whose roles a member has taken over. */
const replacedColleagues = (w: World, { id }: Doc) =>
  w.all('EnterpriseEmp').filter(({ handedRoles }) => handedRoles?.to === id)

/** The roles that a deputy has only in place of these colleagues. */
const rolesHeldFor = (away: readonly Doc[]): string[] =>
  away.flatMap(({ handedRoles: { own, heirs } }) => own.filter((role: string) => !heirs.includes(role)))

/** Whether a member has handed over their roles, and has got none since. */
const isAway = ({ handedRoles, roleIds }: Doc) => Boolean(handedRoles?.to && !roleIds.length)

/**
 * The ids of all members through whose hands a member's work has gone: the member, their deputy, if that one is away the
 * deputy's own, and so on to the colleague who has it now.
 */
function deputyChain(w: World, member: Doc): string[] {
  const chain = new Set([member.id])
  // records of earlier versions may lead in a circle
  for (const id of chain) {
    const { handedRoles, roleIds } = w.need('EnterpriseEmp', id)
    if (handedRoles?.to && (id === member.id || !roleIds.length)) chain.add(handedRoles.to)
  }
  return [...chain]
}

/**
 * Whether a further hand-over replaces the deputy of a member who is away, since nothing has come in after the first:
 * neither records nor another job. If it names the same colleague, who does the job, it was only sent again.
 */
const replacesDeputy = (w: World, giver: Doc, receiver: Doc) =>
  isAway(giver) &&
  !keptRecordCounts(w, giver) &&
  giver.heirId === giver.handedRoles.to &&
  (giver.heirId !== receiver.id || isAway(receiver))

/** Hands over a member's records, repairs and roles. */
function handOverWork(w: World, leaving: Doc, receiver: Doc) {
  // roles that an administrator has removed from the receiver are held for nobody any more
  const has = [...receiver.roleIds, ...(receiver.handedRoles?.own ?? [])]
  for (const { id, handedRoles } of replacedColleagues(w, receiver)) {
    const own = handedRoles.own.filter((role: string) => has.includes(role))
    if (own.length < handedRoles.own.length) w.put('EnterpriseEmp', id, { handedRoles: { ...handedRoles, own } })
  }
  const records = keptKinds.map((each) =>
    handRecords(w, each, leaving, receiver, (doc) => [leaving.id, ...handedBy(doc)]),
  )
  const repairs = handRepairs(w, leaving, receiver)
  // what came in after a hand-over goes alone: another colleague already does the job
  if (isAway(leaving) && leaving.handedRoles.to !== receiver.id) {
    // approvals may have come in, too; members without rights can't choose who gets them
    if (isAdmin(w) && leaving.heirId !== leaving.handedRoles.to)
      w.put('EnterpriseEmp', leaving.id, { heirId: receiver.id })
    return handedTexts(records, repairs, [])
  }
  const roleIds = [...new Set([...receiver.roleIds, ...leaving.roleIds])]
  // the successor of a receiver who is away must not get the giver's approvals; with a new role, `membersOrSuccessors`
  // sees to that
  w.put('EnterpriseEmp', receiver.id, { roleIds, ...(!leaving.roleIds.length && { heirId: '' }) })
  // a further hand-over to the same colleague adds to the first
  const held = rolesHeldFor(replacedColleagues(w, receiver))
  const ownRoles = receiver.roleIds.filter((role: string) => !held.includes(role))
  const before = w.need('EnterpriseEmp', leaving.id).handedRoles
  // a receiver who is away gets their own roles later
  const isEarly = Boolean(receiver.handedRoles && !ownRoles.length)
  const { own, ...terms } = before?.to === receiver.id ? before : { own: [], heirs: ownRoles, isEarly }
  const handedRoles = { ...terms, to: receiver.id, own: [...own, ...leaving.roleIds] }
  w.put('EnterpriseEmp', leaving.id, { roleIds: [], heirId: receiver.id, handedRoles })
  return handedTexts(records, repairs, leaving.roleIds)
}

/**
 * Returns what a member handed over, since that was a mistake or the member is back. Everything else stays with their
 * deputies.
 */
function giveBackWork(w: World, returning: Doc) {
  const chain = deputyChain(w, returning).map((id) => w.need('EnterpriseEmp', id))
  const deputies = chain.slice(1)
  // `handedBy` names the earlier deputies of the chain before the member
  const returnAll = (each: (typeof keptKinds)[number], deputy: Doc, at: number) => {
    const isTheirs = (doc: Doc) => handedBy(doc)[at] === returning.id
    return handRecords(w, each, deputy, returning, (doc) => handedBy(doc).slice(at + 1), isTheirs)
  }
  const records = keptKinds.map((each) => sum(deputies.map((one, at) => returnAll(each, one, at))))
  const repairs = sum(deputies.map((one, at) => handRepairs(w, one, returning, at + 1)))

  const holder = deputies.at(-1) // the others have handed on what they had
  const rolesOf = (one: Doc): string[] => (one === holder ? one.roleIds : one.handedRoles.own)
  // roles that an administrator has removed since don't return
  const returned: string[] = returning.handedRoles.own.filter((role: string) =>
    deputies.every((one) => rolesOf(one).includes(role)),
  )
  // a member who has taken over colleagues' work while away keeps their own roles when these return
  const away = replacedColleagues(w, returning)
  const held = rolesHeldFor(away.filter(({ handedRoles }) => !handedRoles.isEarly))
  const heirs = returned.filter((role) => !held.includes(role))
  for (const { id, handedRoles } of away)
    if (handedRoles.isEarly) w.put('EnterpriseEmp', id, { handedRoles: { ...handedRoles, heirs, isEarly: false } })
  const roleIds = [...new Set([...returned, ...returning.roleIds])]
  w.put('EnterpriseEmp', returning.id, { roleIds, heirId: '', handedRoles: undefined })
  for (const [at, one] of deputies.entries()) {
    const stay = [...chain[at]!.handedRoles.heirs, ...rolesHeldFor(replacedColleagues(w, one))]
    const own = rolesOf(one).filter((role) => stay.includes(role) || !returned.includes(role))
    w.put('EnterpriseEmp', one.id, one === holder ? { roleIds: own } : { handedRoles: { ...one.handedRoles, own } })
  }
  return handedTexts(records, repairs, returned)
}

/**
 * Makes a colleague the founder in place of the user, who stays as an ordinary colleague, or if the team returns, as
 * what they were before. The code proves that the founder is asking, and not somebody at their open computer.
 */
function handTeam(w: World, founder: Doc, receiver: Doc, code: unknown) {
  const account = w.root.get('User', receiver.fkUserId)
  if (awaitsAccess(receiver)) refuse(`“${receiver.name}”须先通过“忘记密码”设置新密码，才能接手团队`)
  if (!account?.password) refuse(`“${receiver.name}”还没有注册账号，注册后才能接手团队`)
  useCode(w.root, w.user.phone, 'team 20', code)
  w.root.put('Enterprise', w.team, { fkUserId: account.id })
  const returns = receiver.handedTeam?.to === founder.id
  const { adminFlag } = returns ? receiver.handedTeam : { adminFlag: 0 }
  const handedTeam = returns ? undefined : { to: receiver.id, adminFlag: receiver.adminFlag }
  w.put('EnterpriseEmp', founder.id, { adminFlag, handedTeam })
  w.put('EnterpriseEmp', receiver.id, { adminFlag: 1, handedTeam: undefined })
}

/** Only the giver or an administrator can start a hand-over. */
function giverAndReceiver(w: World, from: unknown, to: unknown) {
  if (!isAdmin(w) && w.member?.id !== String(from)) refuse('只有管理员可以办理离职交接')
  const [giver, receiver] = [w.need('EnterpriseEmp', from), w.need('EnterpriseEmp', to)] as const
  if (receiver.id === giver.id) refuse('不能交接给本人')
  if (!inUse(receiver)) refuse('该人员已离职')
  return [giver, receiver] as const
}

/** Tells the receiver of a hand-over, unless they have done it themselves. */
function tellReceiver(w: World, { id }: Doc, header: string, message: string) {
  if (id !== w.member?.id) notify(w, id, { source: 1, header, message })
}

serve(newfunctionApi, {
  /**
   * Hands over a leaving member's records, roles and approvals to a colleague. Founders who hand over their own send a
   * code, and hand over the team, too; apps that aren't updated yet send none.
   */
  empdataToOtheremp({ fkEmpIdsource, fkEmpIdTraget, smdCode }, w) {
    const [leaving, receiver] = giverAndReceiver(w, fkEmpIdsource, fkEmpIdTraget)
    const isOwn = leaving.id === w.member?.id && teamOf(w)?.fkUserId === w.user.id
    const withTeam = isOwn && smdCode !== undefined
    if (withTeam) handTeam(w, leaving, receiver, smdCode)
    // what was handed over comes back before it goes elsewhere: to a receiver whose deputy the giver is, or to a giver who
    // chooses another deputy
    const toReturn = deputyChain(w, receiver).includes(leaving.id)
      ? receiver
      : replacesDeputy(w, leaving, receiver)
        ? leaving
        : undefined
    // others do the work of givers who are away, who therefore have no right to move it
    if (toReturn && isAway(leaving)) asAdmin(w)
    let work = toReturn ? giveBackWork(w, toReturn) : []
    // only a second hand-over moves a deputy's own, except with the team, after which the giver can't start one
    if (toReturn !== receiver || (withTeam && receiver.handedTeam?.to !== leaving.id))
      work = handOverWork(w, w.need('EnterpriseEmp', leaving.id), w.need('EnterpriseEmp', receiver.id))
    const handedText = [withTeam && '团队创建者身份', ...work].filter(Boolean).join('、')
    tellReceiver(w, receiver, '离职交接', `${leaving.name}的${handedText || '工作'}由您接手`)
    forwardRefusals(w)
  },
})

serveTo(letsRooms, leaseBaseApi, {
  /** Hands over all records of one kind. Only owner contracts can be chosen one by one. */
  adjustEmper({ objectType, objPersonId, objPersonId1, data, content }, w) {
    const type = keptKinds[Number(objectType) - 1] ?? refuse('请选择维护类型')
    const ids = type === keptKinds[0] && data?.length ? data.map(({ id }: Doc) => String(id)) : undefined
    const [giver, receiver] = giverAndReceiver(w, objPersonId, objPersonId1)
    const isMeant = ({ id }: Doc) => !ids || ids.includes(id)
    const count = handRecords(w, type, giver, receiver, () => [], isMeant)
    if (!count) refuse(`${giver.name}没有可移交的${type.name}`)
    const message = `${giver.name}的${count}${type.measure}${type.name}由您维护${content ? `：${content}` : ''}`
    tellReceiver(w, receiver, '维护人员调整', message)
  },
})
