import { leaseApi } from '../../../src/api/leaseApi'
import { add, edit, kind, page, remove, select, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'

kind('RentNotice', {
  search: ['title', 'content'],
  filters: ['type'],
  check: ({ title, content, expireDate }) =>
    (!title && '请填写标题') || (!content && '请填写内容') || (!expireDate && '请选择过期时间'),
  view: ({ type }, w) => ({ typeDesc: w.get('RentDict', type)?.dictName ?? '' }),
})

/** The one pinned last stands above all others. */
const pinned = ({ top, ...notice }: Record<string, any>, now: string) => ({
  ...notice,
  top: Number(top) ? 1 : 0,
  topTime: Number(top) ? now : '',
})
const pinnedFirst = (a: Doc, b: Doc) => (b.topTime ?? '').localeCompare(a.topTime ?? '')

serve(leaseApi, {
  /** Those that still hold, for everybody to read. */
  listShowNotice: (query, w) =>
    page(
      select('RentNotice', {}, w)
        .filter(({ expireDate }) => expireDate >= w.today)
        .sort(pinnedFirst),
      query,
    ),
  listNotice: (query, w) =>
    page(select('RentNotice', { ...query, keyWord: query.title }, w).sort(pinnedFirst), query, (notice) =>
      show('RentNotice', notice, w),
    ),
  addNotice: (body, w) => add('RentNotice')({ ...pinned(body, w.now), createName: w.member?.name }, w),
  updateNotice: (body, w) => edit('RentNotice')(pinned(body, w.now), w),
  deleteNotice: remove('RentNotice'),
})
