import { leaseApi } from '../../../src/api/leaseApi'
import { distributedAmount, shareOf, type DividendShare, type RentInvest } from '../../../src/records/dividend'
import { round, sum } from '../../../src/utils/money'
import { add, detail, edit, declareKind, list, remove } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { approvalStates } from '../../model/documents'
import { addRequests, deleteSubmittedRequest } from '../../model/requests'
import { builtInSubject } from '../../model/subjects'
import { asShareClerk, asWageClerk } from '../../model/wageRights'
import { currentShares, noShareAccount, withoutCardAccount } from './shareholders'

const dividendKind = 'RentInvest'
const asDividendClerk = (w: World) => asShareClerk(w, '投资分红')

/** Computes each shareholder's share from the distributed amount and the typed taxes. */
const withShares = (form: RentInvest, w: World) => {
  const factAmount = distributedAmount(form)
  const rows = (form.investRollFormList ?? []).map((row: DividendShare) => {
    const share = shareOf(factAmount, row)
    const own = withoutCardAccount(w, row)
    // others who distribute dividends may not see the account on a colleague's card
    return { ...own, ...('cardAccount' in own && noShareAccount), ...share, amount: share.amount3 }
  })
  return { ...form, factAmount, investRollFormList: rows }
}

/** A dividend is paid by payment requests, one for each shareholder. */
const otherBillKind = 'RentOtherBill'
const dividendRequests = (w: World, { id }: Pick<Doc, 'id'>) => w.by(otherBillKind, 'dividendId', id)
const paidShare = (w: World, { id }: Doc) => amounts(w, billOf(w, id)).paid
/** Whether all that was agreed to is paid; a refused rest isn't due any more. */
const isPaidUp = (w: World, part: Doc) => paidShare(w, part) > 0 && paidShare(w, part) >= billOf(w, part.id).real

/** Submits the payment requests of a dividend, in place of those submitted before. */
function submitDividend(w: World, dividend: Doc) {
  const parts = dividendRequests(w, dividend)
  if (parts.some((part) => paidShare(w, part)))
    refuse(
      '已有股东收到分红，不能再修改；如金额有误，请管理员先删除已付的流水。被驳回的请由提交人从审核消息中“去查看”并修改，或由管理员到“付款申请”中重新提交',
    )
  // the history of each share goes on, so that approvers see why it was refused
  const decisions = new Map(parts.map(({ id, objPersonId }) => [objPersonId, w.by('Decision', 'docId', id)]))
  for (const part of parts) deleteSubmittedRequest(w, otherBillKind, part)

  const { id: dividendId, fkCompanyId, financeTime: billDate, memo: billMemo, picPaths, investRollFormList } = dividend
  const subject = builtInSubject(w, '股东分红')
  const holders = currentShares(w, fkCompanyId, true)
  const feeFormList = (investRollFormList as DividendShare[])
    .filter(({ amount = 0 }) => amount > 0)
    .map((share) => {
      // the account that was stored with the dividend may have been corrected since
      const { fkRentPeopleId: objPersonId } = share
      const holder = holders.find(({ fkRentPeopleId }) => fkRentPeopleId === objPersonId) ?? share
      // a share without an account of its own is paid to the one on the shareholder's card
      const payee = withoutCardAccount(w, holder)
      return {
        objPersonId,
        objPersonName: holder.fkPeopleName,
        objPersonType: holder.objPersonType,
        objPersonAccountMemo: payee.accountMemo,
        objPersonAccountName: payee.accountName,
        objPersonAccountNo: payee.account,
        fkFeeItemId: subject.id,
        fkFeeItemName: subject.name,
        applyAmount: share.amount,
      }
    })
  if (!feeFormList.length) refuse('没有股东可以分到金额，请核对分红金额和“股东管理”中的股份')
  const form = { status: approvalStates.pending, type: 2, fkCompanyId, billDate, billMemo, picPaths, feeFormList }
  for (const { id: docId, objPersonId } of addRequests(w, otherBillKind, form, { dividendId }))
    for (const { id } of decisions.get(objPersonId) ?? []) w.put('Decision', id, { docId })
}

/** The accounts, the last day and the amounts with which a dividend was paid, in place of those in its form. */
function paidDividendFields(w: World, parts: Doc[], rows: DividendShare[]) {
  const payments = parts.flatMap(({ id }) => w.by('Payment', 'billId', id)).filter(({ cashDate }) => cashDate)
  const accounts = new Set(payments.map(({ fkAccountId }) => w.get('RentAccount', fkAccountId)?.name))
  const paidTo = (id?: string) => sum(parts.filter((part) => part.objPersonId === id).map((part) => paidShare(w, part)))
  return {
    amount: sum(parts.map((part) => paidShare(w, part))),
    fkAccountName: [...accounts].filter(Boolean).join('、'),
    financeTime: payments
      .map(({ cashDate }) => cashDate!)
      .sort()
      .at(-1),
    investRollFormList: rows.map((row) => ({ ...row, amount: paidTo(row.fkRentPeopleId) })),
  }
}

declareKind(dividendKind, {
  own: ['status', 'agreed'],
  search: ['fkAccountName', 'fkCompanyName', 'memo'],
  check: ({ fkCompanyId, fkAccountId, financeTime }) =>
    (!fkCompanyId && '请选择所属公司') || (!fkAccountId && '请选择资金账户') || (!financeTime && '请选择账单日期'),
  view({ id, investRollFormList = [] }, w) {
    const parts = dividendRequests(w, { id })
    const isPaid = parts.length > 0 && parts.every((part) => isPaidUp(w, part))
    return {
      // a share whose tax exceeds it isn't paid
      amount: sum(investRollFormList.map(({ amount = 0 }: DividendShare) => Math.max(0, amount))),
      ...(isPaid && paidDividendFields(w, parts, investRollFormList)),
      agreed: parts.map((part) => amounts(w, billOf(w, part.id))).some(({ raised, paid }) => raised > paid),
      typeDesc: '投资分红',
      fkFeeItemName: '股东分红',
      status: isPaid ? 2 : 1,
      statusDesc: isPaid ? '已分红' : '草稿',
    }
  },
})

/** A payout to shareholders. Each of them has one for a company and month. */
const payoutKind = 'RentWage'
export const payoutsOf = (w: World, { fkCompanyId, yearMonthVal }: Record<string, any>) =>
  w.by(payoutKind, 'yearMonthVal', yearMonthVal).filter((one) => one.fkCompanyId === String(fkCompanyId))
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
  return w.add(payoutKind, payoutForm(form))
}

serve(leaseApi, {
  listInvest: (query, w) => list(dividendKind)(query, asDividendClerk(w)),
  detailInvest: (query, w) => detail(dividendKind)(query, asDividendClerk(w)),
  addInvest(form, w) {
    const dividend = add(dividendKind)(withShares(form, w), asDividendClerk(w))
    submitDividend(w, dividend)
    return dividend
  },
  updateInvest: (form, w) => submitDividend(w, edit(dividendKind)(withShares(form, w), asDividendClerk(w))),

  addWage: addPayout,
  /** A form that began with a line of the sheet has that line's id, and adds a payout. */
  updateWage: (form, w) =>
    asWageClerk(w).get(payoutKind, form.id) ? w.put(payoutKind, form.id, payoutForm(form)) : addPayout(form, w),
  detailWage: ({ reqId }, w) => asWageClerk(w).need(payoutKind, reqId),
  deleteWage: ({ reqId }, w) => remove(payoutKind)({ id: asWageClerk(w).need(payoutKind, reqId).id }, w),
})
