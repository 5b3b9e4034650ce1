import { leaseApi } from '../../../src/api/leaseApi'
import { add, edit, idOf, declareKind, page, remove, select, show } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { deleteMessages, tellOthers } from '../../model/messages'
import { may } from '../../model/people'

declareKind('RentNotice', {
  search: ['title', 'content'],
  filters: ['type'],
  own: ['top', 'topTime'],
  check: ({ title, content, expireDate }) =>
    (!title && '请填写标题') || (!content && '请填写内容') || (!expireDate && '请选择过期时间'),
  view: ({ type }, w) => ({ typeDesc: w.get('RentDict', type)?.dictName ?? '' }),
})

/**
 * Saves a notice. The last pinned one stands above all others, and only it has `top` 1. Forms send that back unchanged,
 * so only a notice without it is pinned.
 */
const saveNotice = (save: ReturnType<typeof add>) => (body: Record<string, any>, w: World) => {
  const pins = Number(body.top) === 1 && w.get('RentNotice', body.id)?.top !== 1
  const notice = save(body, w) as Doc
  if (!pins) return notice
  for (const { id } of w.by('RentNotice', 'top', 1)) w.put('RentNotice', id, { top: 0 })
  return w.put('RentNotice', notice.id, { top: 1, topTime: w.now })
}
const pinnedFirst = (a: Doc, b: Doc) => (b.top ?? 0) - (a.top ?? 0) || (b.topTime ?? '').localeCompare(a.topTime ?? '')

const noticeNews = ({ title, content }: Doc) => ({ header: `通知：${title}`, message: content })

const noticesLink = '/pagesB/manager/noticeManager/noticeManager?optState=2'

/** when a notice was published, or pinned */
const publishedAt = ({ top, topTime, createTime }: Doc): string => (top === 1 ? topTime : createTime)

serve(leaseApi, {
  /** Current notices, newest first. The home page has room for one, so a notice pinned long ago gives way. */
  listShowNotice: (query, w) =>
    page(
      select('RentNotice', {}, w)
        .filter(({ expireDate }) => expireDate >= w.today)
        .sort((a, b) => publishedAt(b).localeCompare(publishedAt(a))),
      query,
    ),
  listNotice: (query, w) =>
    page(select('RentNotice', { ...query, keyWord: query.title }, w).sort(pinnedFirst), query, (notice) =>
      show('RentNotice', notice, w),
    ),
})
serveTo((w) => may(w, '通知管理'), leaseApi, {
  addNotice: saveNotice((body, w) => {
    const notice = add('RentNotice')({ ...body, createName: w.member?.name }, w)
    tellOthers(w, { ...noticeNews(notice), fkBillId: notice.id, sourceUrl: noticesLink })
    return notice
  }),
  /** Also corrects the messages that announced the notice. */
  updateNotice: saveNotice((body, w) => {
    const notice = edit('RentNotice')(body, w)
    for (const { id } of w.by('Message', 'fkBillId', notice.id)) w.put('Message', id, noticeNews(notice))
    return notice
  }),
  deleteNotice(body, w) {
    remove('RentNotice')(body, w)
    deleteMessages(w, idOf(body))
  },
})
