import { leaseApi } from '../../../src/api/leaseApi'
import { distributed, shareOf, type DividendShare, type RentInvest } from '../../../src/records/dividend'
import { round, sum } from '../../../src/utils/money'
import { add, detail, edit, kind, list, remove } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { asShareClerk, asWageClerk } from '../../model/wageRights'

const invest = 'RentInvest'
const payer = (w: World) => asShareClerk(w, '投资分红')

/** The form says what there is to distribute, and what each shareholder pays in taxes; the rest follows from that. */
const divided = (form: RentInvest) => {
  const factAmount = distributed(form)
  const rows = (form.investRollFormList ?? []).map((row: DividendShare) => {
    const share = shareOf(factAmount, row)
    return { ...row, ...share, amount: share.amount3 }
  })
  return { ...form, factAmount, investRollFormList: rows }
}

kind(invest, {
  search: ['fkAccountName', 'fkCompanyName', 'memo'],
  check: ({ fkCompanyId, fkAccountId, financeTime }) =>
    (!fkCompanyId && '请选择所属公司') || (!fkAccountId && '请选择资金账户') || (!financeTime && '请选择账单日期'),
  view: ({ status, investRollFormList = [] }) => ({
    amount: sum(investRollFormList.map(({ amount }: DividendShare) => amount)),
    typeDesc: '投资分红',
    fkFeeItemName: '股东分红',
    statusDesc: Number(status) === 1 ? '草稿' : '已分红',
  }),
})

/** A payout to shareholders. Each of them has one for a company and month. */
const payout = 'RentWage'
export const payoutsOf = (w: World, { fkCompanyId, yearMonthVal }: Record<string, any>) =>
  w.by(payout, 'yearMonthVal', yearMonthVal).filter((one) => one.fkCompanyId === String(fkCompanyId))
const payoutForm = ({ id: _, ...form }: Record<string, any>) => {
  const wageRollFormList: { amount?: string }[] = form.wageRollFormList ?? []
  if (!wageRollFormList.length) refuse('请填写工资人员列表')
  return { ...form, wageRollFormList, amount: round(sum(wageRollFormList.map(({ amount }) => amount))) }
}
function addPayout(form: Record<string, any>, w: World) {
  const { objPersonId, objPersonName } = form
  const stored = payoutsOf(asWageClerk(w), form)
  if (objPersonId && stored.some((payout) => payout.objPersonId === String(objPersonId)))
    refuse(`${objPersonName}的分红已录入，请返回后修改`)
  return w.add(payout, payoutForm(form))
}

serve(leaseApi, {
  listInvest: (query, w) => list(invest)(query, payer(w)),
  detailInvest: (query, w) => detail(invest)(query, payer(w)),
  addInvest: (form, w) => add(invest)(divided(form), payer(w)),
  updateInvest: (form, w) => edit(invest)(divided(form), payer(w)),

  addWage: addPayout,
  /** A form that began with a line of the sheet carries that line's id. */
  updateWage: (form, w) =>
    asWageClerk(w).get(payout, form.id) ? w.put(payout, form.id, payoutForm(form)) : addPayout(form, w),
  detailWage: ({ reqId }, w) => asWageClerk(w).need(payout, reqId),
  deleteWage: ({ reqId }, w) => remove(payout)({ id: asWageClerk(w).need(payout, reqId).id }, w),
})
