import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import type { FunctionId } from './menu'
import { adminsOf, hasFunction, isOperator, membersOrSuccessors } from './people'

/** Sources of messages. Pending work has sources of its own, see the inbox. */
export const messageSources = { 1: '团队消息', 2: '审核消息' } as const

interface News {
  source: keyof typeof messageSources
  header: string
  message: string
  /** the bill or document concerned; opening it marks the message as read */
  fkBillId?: string
  /** the page to open, if it isn't that of the bill */
  sourceUrl?: string
  objPerson?: string
  money?: number
}

/** Sends a message to a member, or among the records of no team to a user, unread at first. */
export const notify = (team: Records & { member?: Doc }, memberId: string, news: News) =>
  team.add('Message', { createName: team.member?.name, ...news, toId: memberId, isRead: 0 })

/** Sends a message to all members, or some, except the user. */
export function tellOthers(w: World, news: Omit<News, 'source'>, some = (_: Doc) => true) {
  for (const member of w.all('EnterpriseEmp').filter(inUse))
    if (member.id !== w.member?.id && some(member)) notify(w, member.id, { source: 1, ...news })
}
/** Sends a message about new work to the members who have this function. */
export function tellHolders(w: World, functionId: FunctionId, news: Omit<News, 'source'>) {
  tellOthers(w, news, (member) => hasFunction(w, member, functionId))
}
export function tellAdmins(team: Records, news: Omit<News, 'source'>) {
  for (const { id } of adminsOf(team)) notify(team, id, { source: 1, ...news })
}

/** Sends a message to the operators. It belongs to no team, since they may have none. */
export function tellOperators(root: Records, news: Omit<News, 'source'>) {
  for (const { mobile } of root.all('DeviceAdmin'))
    for (const { id } of root.by('User', 'phone', mobile)) notify(root, id, { source: 1, ...news })
}

/**
 * Sends a message to the member responsible for a record; after they have left, to their successor. If none of these
 * has a role, also to those with this function, since members on leave have handed over their roles.
 */
export function tellKeeper(w: World, memberId: string, functionId: FunctionId, news: Omit<News, 'source'>) {
  const keepers = membersOrSuccessors(w, [memberId])
  for (const id of keepers) notify(w, id, { source: 1, ...news })
  if (!keepers.some((id) => w.need('EnterpriseEmp', id).roleIds.length)) tellHolders(w, functionId, news)
}

/** Deletes the messages about a record that was handled or deleted, all or those with a header. */
export function deleteMessages(w: Records, fkBillId: string, only?: string) {
  for (const { id, header } of w.by('Message', 'fkBillId', fkBillId))
    if (!only || header === only) w.remove('Message', id)
}

const sortMessages = (messages: readonly Doc[]) =>
  messages.toReversed().sort((a, b) => b.createTime.localeCompare(a.createTime))

/**
 * The header of feedback, which all teams send to the operators. Only operators read it, not those who take their place
 * in a team, where earlier versions stored it.
 */
export const feedbackHeader = '意见反馈'
const withoutFeedback = (messages: readonly Doc[]) =>
  sortMessages(messages).filter(({ header }) => header !== feedbackHeader)

export const messagesOf = (w: World): Doc[] =>
  isOperator(w)
    ? sortMessages([...w.by('Message', 'toId', w.member?.id), ...w.root.by('Message', 'toId', w.user.id)])
    : w.fold('Message', 'toId', w.member?.id, withoutFeedback)

/** The records in which a message is stored: those of the team, or those of no team if it was sent to operators. */
export const recordsWithMessage = (w: World, id: string): Records => (w.get('Message', id) ? w : w.root)
