/*
 * Serves the boards on which open dues of tenants are listed, counted and totalled, and registers
 * one collection for several bills. The list, the tab counts and the open total start from
 * `listedDues`, so they agree for the same query. Its result is grouped by period for the list,
 * while the counts and totals work on single bills. A collection passes all checks before
 * `registerGroup` writes it. The second set of endpoints shows bills one by one, including those
 * without an open amount.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { shownBillType } from '../../../src/records/billPlan'
import { isFormerDeposit } from '../../../src/records/collection'
import { decimal, sum } from '../../../src/utils/money'
import { isGiven, rowsOnPage } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { billFilter } from '../../model/bills'
import { billWithContract } from '../../model/billRow'
import { boardDues, boardFlows, doneDues, dues, hasBillType } from '../../model/dues'
import { registerGroup, spreadOverBills } from '../../model/groups'
import { checkOpenAmounts } from '../../model/payments'
import { handlesBills } from '../../model/people'
import { duesByPeriod, dueFilter, openTotal, periodRow } from './duesRows'
import { collectableBill } from './register'

type Query = Record<string, any>

/**
 * The dues of which the board's list, counts and totals are made. Those due within seven days may be planned for the
 * next month.
 */
function listedDues(w: World, { billType, timeType, timeFlag, ...query }: Query) {
  // With `timeFlag` 5 the first call below already returns the next month's dues; adding them
  // again would count them twice.
  const reachesOn = Number(timeType) === 1 && Number(timeFlag) !== 5
  return [...boardDues(w, 1, timeFlag), ...(reachesOn ? boardDues(w, 1, 5) : [])]
    .filter(billFilter(w, query))
    .filter(hasBillType(billType))
    .filter(dueFilter(w, timeType))
}

const tabTypes = { one: 1, two: 2, three: 3, five: 5, seven: 7 }

serveTo(handlesBills, newfunctionApi, {
  getShowPannelStaticAgreementBillNew(query, w) {
    // Grouping comes before paging, so a page holds whole periods and `recordCount` counts
    // periods. The amount covers everything found, not just the page.
    const found = duesByPeriod(listedDues(w, query))
    const dataList = rowsOnPage(found, query).map((one) => periodRow(w, 'lease', one))
    return reply({ dataList, amount: openTotal(found.flat()) }, { recordCount: found.length })
  },
  getStaticAgreementBill(query, w) {
    const { fkCompanyId, billType, keyWord } = query
    // Only these three filters apply to what was received. The open total follows the whole query,
    // including its time filters.
    const received = boardFlows(w, 1, { fkCompanyId, billType, keyWord })
    return { totalYS: sum(received.map(({ amount }) => amount)), totalNot: openTotal(listedDues(w, query)) }
  },
  /** The number of bills on each tab. */
  getStaticAgreementBillNum({ billType: _, ...query }, w) {
    // `billType` is dropped, so the numbers on the tabs stay the same whichever tab is open.
    // `zero` also includes types without a tab.
    const all = listedDues(w, query)
    const count = (type: number) => all.filter(({ doc }) => shownBillType(doc as never) === type).length
    return {
      zero: all.length,
      ...Object.fromEntries(Object.entries(tabTypes).map(([key, type]) => [key, count(type)])),
    }
  },
  /**
   * Registers a collection for several bills, with a total or an amount for each. Refuses if others were faster. Without
   * a date, former deposits are registered on their planned days.
   */
  saveRentAgreementBillPayNew({ formList = [], name, payDate, payMethod, img, memo, amountPlan, commission }, w) {
    const rows = formList as Query[]
    if (!rows.length) refuse('请至少选择一项收款')
    const bill = (id: unknown) => collectableBill(w, id).doc
    const isFormer = (row: Query) =>
      isFormerDeposit(billWithContract(w, 'lease', collectableBill(w, row.fkAgreementBillId)))
    // A single ordinary bill among the rows is enough to require a date.
    if (!payDate && !rows.every(isFormer)) refuse('请选择收款日期')
    // Each bill goes with the open amount that the form sent, so that an outdated form is refused
    // before anything is written.
    checkOpenAmounts(
      w,
      rows.map((row) => [bill(row.fkAgreementBillId).id, row.totalAmountSurplus]),
    )
    if (decimal(amountPlan).lte(0)) refuse('请填写客户支付金额')
    const ids = rows.map(({ fkAgreementBillId }) => String(fkAgreementBillId))
    // One given `planAmount` makes the rows count with their own amounts and commissions;
    // otherwise the total is spread. `ids` runs parallel to `rows`, so `ids[at]` belongs to the
    // same row.
    const parts = rows.some(({ planAmount }) => isGiven(planAmount))
      ? rows.map((row, at) => ({ billId: ids[at]!, planAmount: row.planAmount, commission: row.commission }))
      : spreadOverBills(w, ids, amountPlan, commission)
    registerGroup(w, name, parts, { payDate, payMethod, picPaths: img, memo })
  },
})

/** Single bills, either those with an open amount or those without. */
function singleBills(w: World, { timeFlag, payStatus, ...query }: Query) {
  const done = Number(payStatus) === 2
  // Open bills come with the earliest due date first, finished ones with the latest. Comparing as
  // text works for dates written as YYYY-MM-DD.
  return (done ? doneDues : dues)(w, 1, timeFlag)
    .filter(billFilter(w, query))
    .sort((a, b) => (done ? -1 : 1) * a.due.localeCompare(b.due))
}

serveTo(handlesBills, leaseBaseApi, {
  getShowPannelStaticAgreementBillNew(query, w) {
    const found = singleBills(w, query)
    const records = rowsOnPage(found, query).map((bill) => billWithContract(w, 'lease', bill))
    return reply({ dataList: { records }, amount: openTotal(found) }, { recordCount: found.length })
  },
  getShowPannelStaticAgreementBilltotal({ fkCompanyId }, w) {
    const open = (timeFlag: number) => openTotal(boardDues(w, 1, timeFlag).filter(billFilter(w, { fkCompanyId })))
    return { monthAmount: open(1), nextMonthAmount: open(5) }
  },
})
