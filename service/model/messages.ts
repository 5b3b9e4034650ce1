import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { isOperator } from './people'

/** Where messages come from. What waits for somebody is told by sources of its own, see the inbox. */
export const sources = { 1: '团队消息', 2: '审核消息' } as const

export interface News {
  source: keyof typeof sources
  header: string
  message: string
  /** the bill or document that it is about: who looks at that has read this */
  fkBillId?: string
  /** the page that it is about, where that is not the page of the bill */
  sourceUrl?: string
  objPerson?: string
  money?: number
}

/** Tells a member of the team something; it stays unread until they have seen it. */
export const notify = (team: Records & { member?: Doc }, memberId: string, news: News) =>
  team.add('Message', { createName: team.member?.name, ...news, toId: memberId, isRead: 0 })

/** What was asked for has been done, or is gone: it waits for nobody any more. */
export function forget(w: Records, fkBillId: string) {
  for (const { id } of w.by('Message', 'fkBillId', fkBillId)) w.remove('Message', id)
}

const newestFirst = (messages: readonly Doc[]) =>
  messages.toReversed().sort((a, b) => b.createTime.localeCompare(a.createTime))

/** All teams write to the operators. Whoever takes the place of a former one in a team reads nothing of that. */
export const feedback = '意见反馈'
const ofTeam = (messages: readonly Doc[]) => newestFirst(messages).filter(({ header }) => header !== feedback)

export const messagesOf = (w: World): Doc[] =>
  w.fold('Message', 'toId', w.member?.id, isOperator(w) ? newestFirst : ofTeam)
