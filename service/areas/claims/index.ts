import dayjs from 'dayjs'
import { mobileApi } from '../../../src/api/mobileApi'
import { claimStates } from '../../../src/records/claim'
import { amount } from '../../../src/utils/money'
import { kind, page, select, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { weekday } from '../../model/period'

const name = 'Expense'

kind(name, {
  view: ({ applyTime }) => ({ endTime: applyTime, weekName: weekday(applyTime) }),
})

serve(mobileApi, {
  /** A user's own claims: those that wait, unless the handled ones are asked for. */
  listExpense({ status, ...query }, w) {
    const state = Number(status) === claimStates.handled ? claimStates.handled : claimStates.pending
    const found = select(name, { ...query, status: state }, w).filter(({ objPersonId }) => objPersonId === w.member?.id)
    return page(found, query, (claim) => show(name, claim, w))
  },
  addExpense({ fkCompanyId, applyAmounts, picPaths, memo, applyTime }, w) {
    w.need('RentCompany', fkCompanyId, '请选择所属公司')
    if (!(Number(amount(applyAmounts)) >= 0)) refuse('请输入报修金额')
    if (!dayjs(applyTime).isValid()) refuse('请选择报销时间')
    return w.add(name, {
      fkCompanyId,
      applyAmounts,
      picPaths,
      memo,
      applyTime,
      status: claimStates.pending,
      objPersonId: w.member?.id,
      objPersonName: w.member?.name,
    })
  },
})
