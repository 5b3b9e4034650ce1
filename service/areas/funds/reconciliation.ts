import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { isComparisonOpen, reconcileStates } from '../../../src/records/reconcile'
import { groupBy } from '../../../src/utils/groupBy'
import { validAmount, round, showAmount, sum } from '../../../src/utils/money'
import { everyRecord } from '../../kernel/group'
import { declareKind, page, rowsOnPage, select, show } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { balanceInBooks, comparisonDay, setsOpening, usableAccount } from '../../model/balance'
import { writeLog } from '../../model/log'
import { may, worksIn } from '../../model/people'
import { isWithin, period } from '../../model/period'
import type { Comparison } from '../../model/stored'

type Query = Record<string, any>

/** One account compared with its bank at one moment. */
const comparisonKind = 'RentReconcile'

declareKind(comparisonKind, {
  search: ['fkAccountName', 'fkCompanyName', 'id'],
  view(record, w) {
    const account = w.get('RentAccount', record.fkAccountId)
    return { flowTime: record.reconcileDate, ...(account && { surplusAble: balanceInBooks(w, account, record) }) }
  },
})

/** The last comparison of each account and day, which corrects those before. */
const lastComparisonIds = (all: readonly Doc[]) =>
  new Set(new Map(all.map((record) => [`${comparisonDay(record)} ${record.fkAccountId}`, record.id])).values())

/** The calendar shows the sum of each day. */
function selectComparisons(w: World, query: Query) {
  const days = period(w.today, query)
  const counted = w.fold(comparisonKind, everyRecord, '', lastComparisonIds)
  return select(comparisonKind, query, w)
    .filter((record) => counted.has(record.id) && isWithin(comparisonDay(record), days))
    .sort((a, b) => b.reconcileDate.localeCompare(a.reconcileDate))
}

/** Checks a form with bank balances. Those of the books are computed whenever somebody looks. */
function typedComparisons(w: World, { reconcileDate, fkCompanyId, accountFormList = [] }: Query) {
  if (!accountFormList.length) refuse('该公司暂无资金账户，不能对账')
  if (!reconcileDate) refuse('请选择对账日期')
  return accountFormList.map(({ fkAccountId, surplusBank, picPaths }: Query) => {
    const account = usableAccount(w, fkAccountId, '账户不存在或已删除')
    if (account.fkCompanyId !== fkCompanyId) refuse('请选择所属公司的账户')
    if (validAmount(surplusBank) === undefined) refuse(`请输入${account.name}银行余额`)
    if (!picPaths) refuse(`请上传${account.name}账户余额图`)
    const record = { reconcileDate, fkCompanyId, fkAccountId, surplusBank: round(surplusBank), picPaths }
    return { ...record, status: reconcileStates.pending, createName: w.member?.name }
  })
}

/** Logs what a comparison says before it changes, since balances may follow from it. */
function logFormerBalance(w: World, { fkAccountId, surplusBank, createName, ...record }: Comparison) {
  const account = w.get('RentAccount', fkAccountId)?.name
  const author = createName && `填写人${createName}`
  const former = [comparisonDay(record), account, `银行余额${showAmount(surplusBank)}元`, author]
  writeLog(w, 'flow', `修改每日对账（原为${former.filter(Boolean).join('，')}）`)
}

// the form for transfers leads to that for comparisons
serveTo((w) => may(w, '每日对账', '对账明细', '内部转账'), leaseBaseApi, {
  addDayAccount(form, w) {
    // the form may have been opened before midnight, or on a phone abroad
    const reconcileDate = String(form.reconcileDate).startsWith(w.today) ? form.reconcileDate : w.now
    for (const record of typedComparisons(w, { ...form, reconcileDate })) {
      const account = w.need('RentAccount', record.fkAccountId)
      const first = w.by(comparisonKind, 'fkAccountId', account.id).find((one) => setsOpening(w, account, one))
      // on its first day, an account's balance begins anew with each comparison
      if (first && comparisonDay(first) === comparisonDay(record)) logFormerBalance(w, first)
      w.add(comparisonKind, record)
    }
  },
  updateDayAccount(form, w) {
    const before = w.need(comparisonKind, form.id)
    if (!isComparisonOpen(before.status)) refuse('该记录不能修改')
    // phones that aren't updated yet may send other accounts, too
    const own = typedComparisons(w, form).find(({ fkAccountId }: Query) => fkAccountId === before.fkAccountId)
    if (!own) refuse('该记录不能修改')
    logFormerBalance(w, before)
    w.put(comparisonKind, before.id, own)
  },
})

serveTo((w) => worksIn(w, '账单与资金'), leaseBaseApi, {
  detailDayAccount({ reqId }, w) {
    const record = show(comparisonKind, w.need(comparisonKind, reqId), w)
    const { fkAccountId, fkAccountName, surplusAble, surplusBank, picPaths } = record
    const account = w.get('RentAccount', fkAccountId)
    const line = { fkAccountId, fkAccountName, surplusAble, surplusBank, picPaths }
    return {
      ...record,
      accountFormList: [{ ...line, begins: account && setsOpening(w, account, record as Comparison) }],
    }
  },
  /** by day, as far as there is something to list */
  listDayAccount(query, w) {
    const found = selectComparisons(w, query)
    const days = groupBy(rowsOnPage(found, query), comparisonDay)
    return reply(
      days.map((some) => ({
        time: comparisonDay(some[0]!),
        list: some.map((record) => show(comparisonKind, record, w)),
      })),
      { recordCount: found.length },
    )
  },
  getPageStaticRentReconcile: (query, w) =>
    groupBy(selectComparisons(w, query), comparisonDay).map((some) => ({
      showDateStr: comparisonDay(some[0]!),
      total: sum(some.map(({ surplusBank }) => surplusBank)),
    })),
  getPageStaticRentReconcileList: (query, w) =>
    page(selectComparisons(w, query), query, (record) => show(comparisonKind, record, w)),
})
