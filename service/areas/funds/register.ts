/*
 * Serves a member's private entries of income and expenses, and keeps them apart by empId. The
 * list filters by that field, and ownEntry checks it before an entry changes state or is removed.
 * A new entry starts as valid, and has to be invalid before it can be removed.
 */
import { mobileApi } from '../../../src/api/mobileApi'
import { financeStates } from '../../../src/records/finance'
import { declareKind, page, select, show } from '../../kernel/kind'
import { serve } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { teamOf } from '../../model/people'
import { weekday } from '../../model/period'

/** A member's own income and expenses, outside all books. Others don't see them. */
const entryKind = 'Finance'

const { invalid, valid, archived } = financeStates
/** the states to which an entry can change; archived ones stay archived */
const nextStates: Record<number, number[]> = {
  [valid]: [invalid, archived],
  [invalid]: [valid],
}

declareKind(entryKind, {
  view: ({ finaceTime }, w) => ({
    weekName: weekday(finaceTime),
    ddEnterpriseName: teamOf(w)?.fullName,
  }),
})

/**
 * An entry of somebody else is refused as missing or deleted, so the reply doesn't say whose it
 * is.
 */
function ownEntry(w: World, id: unknown) {
  const entry = w.need(entryKind, id)
  return entry.empId === w.member?.id ? entry : refuse('记录不存在或已删除')
}

serve(mobileApi, {
  listIncome: (query, w) =>
    page(
      select(entryKind, query, w).filter(({ empId }) => empId === w.member?.id),
      query,
      (entry) => show(entryKind, entry, w),
    ),
  // The form's id is dropped, and status and empId follow the spread, so the form can't set them.
  addIncome({ id: _, ...form }, w) {
    if (!form.fkContactName) refuse('请输入收支对象')
    if (!form.finaceTime) refuse('请选择收支时间')
    return w.add(entryKind, { ...form, status: valid, empId: w.member?.id })
  },
  setIncomeStatus({ id, status }, w) {
    // Archived has no row in nextStates, so the lookup gives undefined and the change is refused.
    if (!nextStates[ownEntry(w, id).status]?.includes(Number(status))) refuse('该记录已被处理，请刷新查看')
    w.put(entryKind, id, { status: Number(status) })
  },
  deleteFinance({ reqId }, w) {
    if (ownEntry(w, reqId).status !== invalid) refuse('请先设为无效')
    w.remove(entryKind, reqId)
  },
})
