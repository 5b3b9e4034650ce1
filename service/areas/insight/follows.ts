import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { add, edit, given, kind, page, select, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'

const weekdays = '日一二三四五六'
/** Of what tenants have reported; the first tab asks for 1 and means all. */
const all = 1
const waiting = 2

kind('RentFollow', {
  search: ['content', 'objPersonName', 'houseNames'],
  view: ({ followTime }) => ({ weekName: given(followTime) ? `星期${weekdays[dayjs(followTime).day()]}` : '' }),
})

serve(leaseApi, {
  /** What was reported about rooms names them in one text. */
  listFollow({ status, ...query }, w) {
    const found = select('RentFollow', { status: Number(status) === all ? '' : status }, w)
    return page(
      found.filter(({ houseNames }) => given(houseNames)),
      query,
      (doc) => show('RentFollow', doc, w),
    )
  },
  addFollow: (form, w) => add('RentFollow')({ ...form, ...(given(form.houseNames) && { status: waiting }) }, w),
  updateFollow: edit('RentFollow'),
})
