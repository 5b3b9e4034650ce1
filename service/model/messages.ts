import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { isOperator } from './people'

/** Sources of messages. Pending work has sources of its own, see the inbox. */
export const messageSources = { 1: '团队消息', 2: '审核消息' } as const

export interface News {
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
export const feedback = '意见反馈'
const withoutFeedback = (messages: readonly Doc[]) => sortMessages(messages).filter(({ header }) => header !== feedback)

export const messagesOf = (w: World): Doc[] =>
  isOperator(w)
    ? sortMessages([...w.by('Message', 'toId', w.member?.id), ...w.root.by('Message', 'toId', w.user.id)])
    : w.fold('Message', 'toId', w.member?.id, withoutFeedback)

/** The records in which a message is stored: those of the team, or those of no team if it was sent to operators. */
export const recordsWithMessage = (w: World, id: string): Records => (w.get('Message', id) ? w : w.root)
