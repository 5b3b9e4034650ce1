import { appApi } from '../../../src/api/appApi'
import type { Message, MessageDay } from '../../../src/records/work'
import { groupBy } from '../../../src/utils/groupBy'
import { given, isFound, onPage, searchText } from '../../kernel/kind'
import { reply, serve } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { pageOf, states } from '../../model/approvals'
import { billRules, isBill } from '../../model/bills'
import { messagesOf, recordsWith, sources } from '../../model/messages'

const from = (w: World, source: unknown) =>
  messagesOf(w).filter((message) => !given(source) || String(message.source) === String(source))

/** The link from a message to its bill or document. A refused bill opens with the buttons to correct it. */
function linkTo(w: World, id: unknown) {
  const { kind = '', doc } = w.find(id) ?? {}
  const refused = doc?.status === states.rejected && isBill(kind)
  return pageOf(w, id) + ((refused && billRules(kind).correction?.(doc, w)) || '')
}

serve(appApi, {
  getSourceResponse: () => Object.entries(sources).map(([source, sourceName]) => ({ source, sourceName })),

  getMessage({ source, isRead, ...query }, w) {
    const text = searchText(query)
    // the list of all messages sends a source in place of a search text
    const named = !given(source) && Object.hasOwn(sources, text)
    const found = from(w, named ? text : source).filter(
      (message) =>
        (!given(isRead) || message.isRead === Number(isRead)) &&
        (named || isFound([message.header, message.objPerson, message.message], text)),
    )
    const shown = onPage(found, query).map(
      (message) => ({ ...message, sourceUrl: message.sourceUrl || linkTo(w, message.fkBillId) }) as unknown as Message,
    )
    const days = groupBy(shown, ({ createTime }) => createTime.slice(0, 10)).map((messagesList): MessageDay => ({
      dataTime: messagesList[0]!.createTime.slice(0, 10),
      messagesList,
    }))
    return reply(days, { recordCount: found.length })
  },

  updateMessageIsReadByID({ id }, w) {
    const message = messagesOf(w).find((one) => one.id === String(id)) ?? refuse('消息不存在或已删除')
    recordsWith(w, message.id).put('Message', message.id, { isRead: 1 })
  },
  updateMessageIsReadAll({ source }, w) {
    for (const { id } of from(w, source).filter(({ isRead }) => !isRead))
      recordsWith(w, id).put('Message', id, { isRead: 1 })
  },
  delMessageAll({ source }, w) {
    for (const { id } of from(w, source)) recordsWith(w, id).remove('Message', id)
  },
})
