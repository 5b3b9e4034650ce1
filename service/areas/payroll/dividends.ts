import { leaseApi } from '../../../src/api/leaseApi'
import { distributed, shareOf, type DividendShare, type RentInvest } from '../../../src/records/dividend'
import { sum } from '../../../src/utils/money'
import { add, detail, edit, kind, list, remove } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { asClerk, asHolders } from '../../model/wageRights'
import { lineKind } from './sheet'

const invest = 'RentInvest'
const payer = (w: World) => asHolders(w, '投资分红')

/** The form says what there is to distribute, and what each shareholder pays in taxes; the rest follows from that. */
const divided = (form: RentInvest) => {
  const factAmount = distributed(form)
  const rows = (form.investRollFormList ?? []).map((row: DividendShare) => {
    const share = shareOf(factAmount, row)
    return { ...row, ...share, amount: share.amount3 }
  })
  return { ...form, factAmount, amount: factAmount, investRollFormList: rows }
}

kind(invest, {
  search: ['fkAccountName', 'fkCompanyName', 'memo'],
  check: ({ fkCompanyId, fkAccountId, financeTime }) =>
    (!fkCompanyId && '请选择所属公司') || (!fkAccountId && '请选择资金账户') || (!financeTime && '请选择账单日期'),
  view: ({ status }) => ({
    typeDesc: '投资分红',
    fkFeeItemName: '股东分红',
    statusDesc: Number(status) === 1 ? '草稿' : '已分红',
  }),
})

/** A payout to shareholders. One that was entered from a line of a sheet is known by that line's id. */
const payout = 'RentWage'
const payoutOf = (w: World, id: unknown) => asClerk(w).get(payout, id) ?? w.by(payout, 'fkWageBillEmpId', id).at(-1)
const payoutForm = ({ id: _, ...form }: Record<string, any>) => {
  const wageRollFormList: { amount?: string }[] = form.wageRollFormList ?? []
  if (!wageRollFormList.length) refuse('请填写工资人员列表')
  return { ...form, wageRollFormList, amount: sum(wageRollFormList.map(({ amount }) => amount)) }
}
const needPayout = (w: World, id: unknown): Doc => payoutOf(w, id) ?? refuse('单据不存在或已删除')

serve(leaseApi, {
  listInvest: (query, w) => list(invest)(query, payer(w)),
  detailInvest: (query, w) => detail(invest)(query, payer(w)),
  addInvest: (form, w) => add(invest)(divided(form), payer(w)),
  updateInvest: (form, w) => edit(invest)(divided(form), payer(w)),

  addWage: (form, w) => add(payout)(payoutForm(form), asClerk(w)),
  updateWage({ id, ...form }, w) {
    const known = payoutOf(w, id)
    if (known) return w.put(payout, known.id, payoutForm(form))
    return w.add(payout, { ...payoutForm(form), fkWageBillEmpId: w.need(lineKind, id).id })
  },
  detailWage: ({ reqId }, w) => needPayout(w, reqId),
  deleteWage: ({ reqId }, w) => remove(payout)({ id: needPayout(w, reqId).id }, w),
})
