/*
 * Serves the message list and the actions to read and delete messages. Every action starts from
 * `messagesOf`, so an id that isn't among the user's own messages is refused or left alone.
 * Changes are written through `recordsWithMessage`, which picks the records for a message by its
 * id, and not directly through `w`.
 */
import { appApi } from '../../../src/api/appApi'
import type { Message, MessageDay } from '../../../src/records/work'
import { groupBy } from '../../../src/utils/groupBy'
import { isFound, isGiven, rowsOnPage, searchText } from '../../kernel/kind'
import { reply, serve } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { billRules, isBill } from '../../model/bills'
import { approvalStates, documentLink } from '../../model/documents'
import { messagesOf, messageSources, recordsWithMessage } from '../../model/messages'

/**
 * Without a source, all messages of the user match. Both sides are compared as text, since a
 * source may come as number or string.
 */
const messagesBySource = (w: World, source: unknown) =>
  messagesOf(w).filter((message) => !isGiven(source) || String(message.source) === String(source))

/** The link from a message to its bill or document. A refused bill opens with the buttons to correct it. */
function recordLink(w: World, id: unknown) {
  const { kind = '', doc } = w.find(id) ?? {}
  const refused = doc?.status === approvalStates.rejected && isBill(kind)
  return documentLink(w, id) + ((refused && billRules(kind).correction?.(doc, w)) || '')
}

serve(appApi, {
  getSourceResponse: () => Object.entries(messageSources).map(([source, sourceName]) => ({ source, sourceName })),

  getMessage({ source, isRead, ...query }, w) {
    // With search text "2" and no source, this lists source 2 and skips the text search, which
    // would look for the digit in the messages.
    const text = searchText(query)
    // the list of all messages sends a source in place of a search text
    const named = !isGiven(source) && Object.hasOwn(messageSources, text)
    const found = messagesBySource(w, named ? text : source).filter(
      (message) =>
        (!isGiven(isRead) || message.isRead === Number(isRead)) &&
        (named || isFound([message.header, message.objPerson, message.message], text)),
    )
    const shown = rowsOnPage(found, query).map(
      (message) =>
        ({ ...message, sourceUrl: message.sourceUrl || recordLink(w, message.fkBillId) }) as unknown as Message,
    )
    // Groups only the rows of this page, so a day can continue on the next page, while the count
    // covers everything found.
    const days = groupBy(shown, ({ createTime }) => createTime.slice(0, 10)).map((messagesList): MessageDay => ({
      dataTime: messagesList[0]!.createTime.slice(0, 10),
      messagesList,
    }))
    return reply(days, { recordCount: found.length })
  },

  updateMessageIsReadByID({ id }, w) {
    const message = messagesOf(w).find((one) => one.id === String(id)) ?? refuse('消息不存在或已删除')
    recordsWithMessage(w, message.id).put('Message', message.id, { isRead: 1 })
  },
  updateMessageIsReadAll({ source }, w) {
    // Messages already read are not written again.
    for (const { id } of messagesBySource(w, source).filter(({ isRead }) => !isRead))
      recordsWithMessage(w, id).put('Message', id, { isRead: 1 })
  },
  delMessageAll({ source }, w) {
    for (const { id } of messagesBySource(w, source)) recordsWithMessage(w, id).remove('Message', id)
  },
})
