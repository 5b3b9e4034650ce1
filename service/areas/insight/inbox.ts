/*
 * Shows members their messages and pending work as counts, groups and rows. Work comes from
 * `pendingWork`, is narrowed by step and then counted, grouped by queue or turned into rows;
 * messages come from `messagesOf`. The figures are worked out for each request, so there are no
 * stored counters to keep in step. The only change made here is to mark messages as read.
 */
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { workApi } from '../../../src/api/workApi'
import type { AgendaGroup } from '../../../src/records/panel'
import type { MessageGroup, WaitingBill, WorkItem, WorkTask } from '../../../src/records/work'
import { showAmount } from '../../../src/utils/money'
import { icon } from '../../kernel/icons'
import { isGiven, page } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { messagesOf, messageSources } from '../../model/messages'
import { byQueue, pendingWork, rowLink, workSummary, type Work } from '../../model/pending'
import { roomNames } from '../../model/rooms'
import { subjectOf } from '../../model/subjects'

const icons = { 1: icon('Peoples', 'blue'), 2: icon('Stamp', 'violet') }

/** The steps of pending work, by the codes of its lists; 10 stands for all. */
const stepsByCode: Record<string, Work['queue']['step'] | undefined> = { 11: 'audit', 12: 'book' }
const unreadMessages = (w: World) => messagesOf(w).filter(({ isRead }) => !isRead)

serve(workApi, {
  getDealListShowFunItem(_, w): WorkItem[] {
    // The total also covers work to review, which has no item of its own: three to audit, two to
    // book and one to review give 6, 3 and 2.
    const all = pendingWork(w)
    return [
      { itemCode: '13', itemName: '通知', staticCount: unreadMessages(w).length },
      { itemCode: '10', itemName: '待办', staticCount: all.length },
      { itemCode: '11', itemName: '审核', staticCount: all.filter(({ queue }) => queue.step === 'audit').length },
      { itemCode: '12', itemName: '支付', staticCount: all.filter(({ queue }) => queue.step === 'book').length },
    ]
  },
  // A code without a step, such as 10, gives undefined and so doesn't narrow the work.
  getListShowFunByTask: ({ code, apart }, w): WorkTask[] =>
    byQueue(pendingWork(w, { step: stepsByCode[code] }), Boolean(apart)),
  getListShowGroupByBillAudit: (query, w) => workSummary(w, pendingWork(w, { ...query, step: 'audit' }), query),
  getListShowDetailByBillAudit({ linkUrl, ...query }, w) {
    const all = pendingWork(w, { ...query, step: 'audit' })
    // the search may have changed since the group was counted
    const group = isGiven(linkUrl) && String(linkUrl).replace(/&groupText=[^&]*/, '')
    // The link serves as the key of a group. It is built again for each piece of work with the
    // same `groupType`, and the search text is cut from the requested one: '/a?b=1&groupText=x'
    // becomes '/a?b=1'. Without a link all the work is listed.
    const found = group ? all.filter((work) => rowLink(w, work, { groupType: query.groupType }) === group) : all
    return page(found, query, (work) => waitingBill(w, work))
  },
  getListShowGroupByFlowInOut: (query, w) => workSummary(w, pendingWork(w, { ...query, step: 'book' }), query),
})

/**
 * Work without a name of its own takes that of its queue, and a missing person leaves no stray
 * hyphen. The subject likewise falls back to the name.
 */
const waitingBill = (
  w: World,
  { name, queue, person, feeItemId, rooms, companyId, amount, date }: Work,
): WaitingBill => ({
  billName: [name || queue.at.name, person.name].filter(Boolean).join('-'),
  feeItemName: subjectOf(w, feeItemId)?.name ?? name,
  amount,
  houseName: roomNames(w, rooms),
  companyName: w.get('RentCompany', companyId)?.name,
  dateDesc: date,
})

/** The steps of the work, as the agenda calls them. */
const agendaNames = { audit: '待审核', book: '待收付', review: '待复核' } as const

serve(leaseApi, {
  // The groups keep the order of `agendaNames`, and a step without work is left out.
  getShowPannelMyDeal: (_, w): AgendaGroup[] =>
    Object.entries(agendaNames)
      .map(([step, name]) => ({
        name,
        childList: byQueue(pendingWork(w, { step: step as keyof typeof agendaNames })).map(
          ({ itemName, staticCount, linkUrl }) => ({ childName: itemName, staticNumVal: staticCount, url: linkUrl }),
        ),
      }))
      .filter(({ childList }) => childList.length),
})

serve(appApi, {
  updateMessageIsRead({ fkBillId }, w) {
    // Several messages may be about the same record, and all the member's unread ones are marked.
    // The id is made text because the comparison is strict.
    const about = messagesOf(w).filter((message) => message.fkBillId === String(fkBillId) && !message.isRead)
    for (const { id } of about) w.put('Message', id, { isRead: 1 })
  },
  getMessageNewGroup(_, w): MessageGroup[] {
    // Fetched once, so that the total and the two groups by step rest on the same work.
    const all = pendingWork(w)
    return [
      workGroup(10, '待办消息', icon('Plan', 'orange'), all),
      workGroup(
        11,
        '账单审核',
        icon('Seal', 'red'),
        all.filter(({ queue }) => queue.step === 'audit'),
      ),
      workGroup(
        12,
        '支付记账',
        icon('WalletTwo', 'green'),
        all.filter(({ queue }) => queue.step === 'book'),
      ),
      ...Object.entries(messageSources).map(([source, groupName]) => {
        // Keys of an object are text, so the source is converted before it is compared. The first
        // message stands for the newest, which relies on the order of `messagesOf`; it is shown
        // even if it has been read, while the count covers unread ones.
        const messages = messagesOf(w).filter((message) => String(message.source) === source)
        return {
          source,
          groupName,
          imgUrl: icons[source as unknown as keyof typeof messageSources],
          count: messages.filter(({ isRead }) => !isRead).length,
          newTime: messages[0]?.createTime.slice(0, 16),
          newMessage: { message: messages[0]?.message ?? '' },
        }
      }),
    ]
  },
})

function workGroup(source: number, groupName: string, imgUrl: string, works: Work[]): MessageGroup {
  // `toSorted` leaves the caller's list in its order. An empty list gives no newest work, and so a
  // count of 0, no time and an empty message.
  const [newest] = works.toSorted((a, b) => b.since.localeCompare(a.since))
  // some work has no amount, such as a change of a room's state
  const amount = newest?.amount ? ` ￥${showAmount(newest.amount)}` : ''
  // The person's name is preferred to that of the work, so the text reads as queue, person and
  // then amount, if there is one.
  const message = newest ? `${newest.queue.at.name}：${newest.person.name || newest.name}${amount}` : ''
  return {
    source,
    groupName,
    imgUrl,
    count: works.length,
    newTime: newest?.since.slice(0, 16),
    newMessage: { message },
  }
}
