/*
 * Lets a member claim back money they have spent, and lists their claims. A claim is stored as a
 * bill of the kind in `otherBillKind` and is told from other such bills by its `claimedAt`, which
 * `addExpense` sets and `listExpense` filters on. Both handlers take the member from `w.member`,
 * so a user only sees and files claims of their own.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { claimStates, type ExpenseRow } from '../../../src/records/claim'
import { isDay } from '../../../src/records/term'
import { page, show } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse } from '../../kernel/world'
import { approvalStates } from '../../model/documents'
import { may } from '../../model/people'
import { weekday } from '../../model/period'
import { addRequests } from '../../model/requests'
import { builtInSubject } from '../../model/subjects'

/** A claim is a payment request to the member who has spent the money. */
const otherBillKind = 'RentOtherBill'

/** A claim is handled once it is refused, or paid in full. */
const claimState = ({ status }: Doc) =>
  status === approvalStates.draft || status === approvalStates.pending ? claimStates.pending : claimStates.handled

/**
 * Maps the stored names back to those that `addExpense` takes: `applyAmount` to `applyAmounts`, as
 * a string, and `billMemo` to `memo`. A claim has a single time, so `applyTime` and `endTime` are
 * the same.
 */
const claimRow = ({ id, claimedAt, applyAmount, billMemo, ...bill }: Doc): ExpenseRow => ({
  id,
  fkCompanyId: bill.fkCompanyId,
  fkCompanyName: bill.fkCompanyName,
  objPersonName: bill.objPersonName,
  applyAmounts: String(applyAmount),
  applyTime: claimedAt,
  endTime: claimedAt,
  weekName: weekday(claimedAt),
  picPaths: bill.picPaths,
  memo: billMemo,
})

// The condition on `member` is what the `w.member!` in both handlers relies on.
serveTo(({ member }) => member, mobileApi, {
  /** The user's own claims: the pending ones, unless the handled ones are asked for. */
  listExpense({ status, ...query }, w) {
    // `Number` accepts the status as text too. A missing one gives NaN, which equals nothing, so
    // it falls back to the pending claims.
    const state = Number(status) === claimStates.handled ? claimStates.handled : claimStates.pending
    const claims = w
      .by(otherBillKind, 'objPersonId', w.member!.id)
      .filter(({ claimedAt }) => claimedAt)
      .map((claim) => show(otherBillKind, claim, w))
    // Claims are filtered by state before `page` gets them, so that pages aren't cut from claims
    // of the other state.
    return page(claims.filter((claim) => claimState(claim) === state).reverse(), query, claimRow)
  },
  addExpense({ fkCompanyId, applyAmounts, picPaths, memo, applyTime }, w) {
    // '2026-01-05 18:20:00' gives '2026-01-05'. A missing time gives the text 'undefined', which
    // is no day.
    const billDate = String(applyTime).slice(0, 10)
    if (!isDay(billDate)) refuse('请选择报销时间')
    const { id: fkFeeItemId, name: fkFeeItemName } = builtInSubject(w, '员工报销')
    const { id: objPersonId, name: objPersonName, accountNo } = w.member!
    const payee = { objPersonType: 7, objPersonId, objPersonName }
    const line = { ...payee, fkFeeItemId, fkFeeItemName, applyAmount: applyAmounts, billMemo: memo, picPaths }
    const form = { status: approvalStates.pending, type: 2, fkCompanyId, billDate, feeFormList: [line] }
    // `billDate` has only the day, so the full time goes along as `claimedAt`. Without it,
    // `listExpense` would leave the claim out.
    addRequests(w, otherBillKind, form, { claimedAt: String(applyTime) })
    const where = may(w, '人员管理') ? '请到“人员管理”中填写' : '请有“人员管理”权限的同事填写'
    // The claim is already filed here. A missing bank account only adds a hint, whose wording
    // depends on whether the member may enter the account themselves.
    return accountNo ? null : reply(null, { msg: `已提交。您的银行账户未登记，${where}` })
  },
})
