import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { shownKind } from '../../../src/records/billPlan'
import { isFormerDeposit } from '../../../src/records/collection'
import { decimal, sum } from '../../../src/utils/money'
import { given, onPage } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { asked } from '../../model/bills'
import { namedBill } from '../../model/billRow'
import { boardDues, boardFlows, dues, ofType, doneDues } from '../../model/dues'
import { raiseGroup, spread } from '../../model/groups'
import { checkOpen } from '../../model/payments'
import { handlesBills } from '../../model/people'
import { inState, openOf, periodRow, periods } from './duesRows'
import { collectable } from './register'

type Query = Record<string, any>

/**
 * The dues of which the board's list, counts and totals are made. Those due within seven days may be planned for the
 * next month.
 */
function due(w: World, { billType, timeType, timeFlag, ...query }: Query) {
  const reachesOn = Number(timeType) === 1 && Number(timeFlag) !== 5
  return [...boardDues(w, 1, timeFlag), ...(reachesOn ? boardDues(w, 1, 5) : [])]
    .filter(asked(w, query))
    .filter(ofType(billType))
    .filter(inState(w, timeType))
}

const counts = { one: 1, two: 2, three: 3, five: 5, seven: 7 }

serveTo(handlesBills, newfunctionApi, {
  getShowPannelStaticAgreementBillNew(query, w) {
    const found = periods(due(w, query))
    const dataList = onPage(found, query).map((one) => periodRow(w, 'lease', one))
    return reply({ dataList, amount: openOf(found.flat()) }, { recordCount: found.length })
  },
  getStaticAgreementBill(query, w) {
    const { fkCompanyId, billType, keyWord } = query
    const received = boardFlows(w, 1, { fkCompanyId, billType, keyWord })
    return { totalYS: sum(received.map(({ amount }) => amount)), totalNot: openOf(due(w, query)) }
  },
  /** The number of bills on each tab. */
  getStaticAgreementBillNum({ billType: _, ...query }, w) {
    const all = due(w, query)
    const count = (type: number) => all.filter(({ doc }) => shownKind(doc as never) === type).length
    return { zero: all.length, ...Object.fromEntries(Object.entries(counts).map(([key, type]) => [key, count(type)])) }
  },
  /**
   * Registers a collection for several bills, with a total or an amount for each. Refuses if others were faster. Without
   * a date, former deposits are registered on their planned days.
   */
  saveRentAgreementBillPayNew({ formList = [], name, payDate, payMethod, img, memo, amountPlan, commission }, w) {
    const rows = formList as Query[]
    if (!rows.length) refuse('请至少选择一项收款')
    const bill = (id: unknown) => collectable(w, id).doc
    const isFormer = (row: Query) => isFormerDeposit(namedBill(w, 'lease', collectable(w, row.fkAgreementBillId)))
    if (!payDate && !rows.every(isFormer)) refuse('请选择收款日期')
    checkOpen(
      w,
      rows.map((row) => [bill(row.fkAgreementBillId).id, row.totalAmountSurplus]),
    )
    if (decimal(amountPlan).lte(0)) refuse('请填写客户支付金额')
    const ids = rows.map(({ fkAgreementBillId }) => String(fkAgreementBillId))
    const parts = rows.some(({ planAmount }) => given(planAmount))
      ? rows.map((row, at) => ({ billId: ids[at]!, planAmount: row.planAmount, commission: row.commission }))
      : spread(w, ids, amountPlan, commission)
    raiseGroup(w, name, parts, { payDate, payMethod, picPaths: img, memo })
  },
})

/** Single bills, either those with an open amount or those without. */
function leaseBills(w: World, { timeFlag, payStatus, ...query }: Query) {
  const done = Number(payStatus) === 2
  return (done ? doneDues : dues)(w, 1, timeFlag)
    .filter(asked(w, query))
    .sort((a, b) => (done ? -1 : 1) * a.due.localeCompare(b.due))
}

serveTo(handlesBills, leaseBaseApi, {
  getShowPannelStaticAgreementBillNew(query, w) {
    const found = leaseBills(w, query)
    const records = onPage(found, query).map((bill) => namedBill(w, 'lease', bill))
    return reply({ dataList: { records }, amount: openOf(found) }, { recordCount: found.length })
  },
  getShowPannelStaticAgreementBilltotal({ fkCompanyId }, w) {
    const open = (timeFlag: number) => openOf(boardDues(w, 1, timeFlag).filter(asked(w, { fkCompanyId })))
    return { monthAmount: open(1), nextMonthAmount: open(5) }
  },
})
