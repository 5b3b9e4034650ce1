import { appApi } from '../../../src/api/appApi'
import { workApi } from '../../../src/api/workApi'
import type { MessageGroup, WorkItem, WorkTask } from '../../../src/records/work'
import { showAmount } from '../../../src/utils/money'
import { icon } from '../../kernel/icons'
import { serve } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { messagesOf, sources } from '../../model/messages'
import { byQueue, pending, summedUp, type Work } from '../../model/pending'

/** What the kinds of pending work hold, by their codes. */
const steps: Record<string, Work['queue']['step'] | undefined> = { 10: undefined, 11: 'audit', 12: 'book' }
const unread = (w: World) => messagesOf(w).filter(({ isRead }) => !isRead)

serve(workApi, {
  getDealListShowFunItem: (_, w): WorkItem[] => [
    { itemCode: '13', itemName: '通知', staticCount: unread(w).length },
    { itemCode: '10', itemName: '待办', staticCount: pending(w).length },
    { itemCode: '11', itemName: '审核', staticCount: pending(w, { step: steps[11] }).length },
    { itemCode: '12', itemName: '支付', staticCount: pending(w, { step: steps[12] }).length },
  ],
  getListShowFunByTask: ({ code }, w): WorkTask[] => byQueue(pending(w, { step: steps[code] })),
  getListShowGroupByBillAudit: (query, w) => summedUp(w, pending(w, { ...query, step: steps[11] }), query.groupType),
  getListShowGroupByFlowInOut: (query, w) => summedUp(w, pending(w, { ...query, step: steps[12] }), query.groupType),
})

serve(appApi, {
  getMessageNewGroup: (_, w): MessageGroup[] => [
    work(w, 10, '待办消息', icon('Plan', 'orange')),
    work(w, 11, '账单审核', icon('Seal', 'red')),
    work(w, 12, '支付记账', icon('WalletTwo', 'green')),
    ...Object.entries(sources).map(([source, groupName]) => {
      const messages = messagesOf(w).filter((message) => String(message.source) === source)
      return {
        source,
        groupName,
        imgUrl: icon('Peoples', 'blue'),
        count: messages.filter(({ isRead }) => !isRead).length,
        newTime: messages[0]?.createTime.slice(0, 16),
        newMessage: { message: messages[0]?.message ?? '' },
      }
    }),
  ],
})

function work(w: World, source: number, groupName: string, imgUrl: string): MessageGroup {
  const works = pending(w, { step: steps[source] })
  const [newest] = works.toSorted((a, b) => b.since.localeCompare(a.since))
  const message = newest ? `${newest.queue.name}：${newest.person.name} ￥${showAmount(newest.amount)}` : ''
  return {
    source,
    groupName,
    imgUrl,
    count: works.length,
    newTime: newest?.since.slice(0, 16),
    newMessage: { message },
  }
}
