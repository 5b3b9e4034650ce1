import { ref } from 'vue'
import { appApi } from '@/api/appApi'
import { useListPage } from '@/blocks/useListPage'
import type { Message, MessageDay } from '@/records/work'
import { usePage } from '@/shell/page'

export interface DatedMessage extends Message {
  /** the day under which it is listed */
  day: string
}
interface Query {
  source?: string
  isRead: 0 | 1 | null
  keyWord?: string
  pageSize?: number
}

/** The user's messages, newest first, reloaded when the page is shown again, since some were read meanwhile. */
export function useMessages(query: Query) {
  const unread = ref(0)
  const list = useListPage<DatedMessage, Query>(async (asked) => {
    const answer = await appApi.getMessage<MessageDay[]>(asked)
    if (asked.isRead === 0) unread.value = answer.recordCount ?? 0
    const dated = ({ dataTime: day, messagesList }: MessageDay) => messagesList.map((message) => ({ ...message, day }))
    return { ...answer, data: answer.data?.flatMap(dated) }
  }, query)
  usePage().on('show', () => list.loaded.value && list.update())
  return { ...list, unread }
}
