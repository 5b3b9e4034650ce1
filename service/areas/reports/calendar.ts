import { appApi } from '../../../src/api/appApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import { isGiven, page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { timeline } from '../../model/approvals'
import { vouchersOf } from '../../model/bills'
import type { Flow } from '../../model/flows'
import { linkTo } from '../../model/link'
import { seesMoney } from '../../model/people'
import { flowRow, flowsFor, flowTotalFields, total, type JoinedFlow } from './ledger'

/** the time of the latest decision on a payment */
const auditTime = (w: World, { id }: Flow) => timeline(w, 'paymentId', id).at(-1)?.curAuditTime

/** Groups payments between a person and a company that were made on one day and approved together. */
const jointPayments = (w: World, rows: readonly Flow[]) =>
  groupBy(rows, (flow) => {
    const { person, companyId, masterId } = flow.bill
    // persons whom the user may not see have no id
    return [auditTime(w, flow) ?? flow.id, flow.date, flow.direction, person.id || masterId, companyId].join()
  })

const joinDistinct = (texts: string[]) => [...new Set(texts.filter(Boolean))].join(',')

/** One row for payments that were made together, which are found again by the time of their approval. */
function jointRow(w: World, flows: Flow[]) {
  const rows = flows.map((flow) => flowRow(w, flow))
  if (rows.length === 1) return rows[0]!
  const leaderAuditTime = auditTime(w, flows[0]!)
  const [houseNames, subjects] = [
    joinDistinct(rows.map((row) => row.houseNames)),
    joinDistinct(rows.map((row) => row.fkFeeItemName)),
  ]
  const amount = total(flows)
  const memo = joinDistinct(
    flows.map(({ payment, parts }: JoinedFlow) => (!parts && vouchersOf(w, payment).memo) || ''),
  )
  return {
    ...rows[0]!,
    amount,
    staticAmountVal: amount,
    money: amount,
    fromFlowTableCode: 6,
    fromFlowTableName: '汇总流水',
    linkUrl: linkTo('/pagesC/statistics/incomeExpensesFlow/totalDetail', {
      cashDate: rows[0]!.cashDate,
      leaderAuditTime,
      objPersonName: rows[0]!.objPersonName,
      fkHousingName: houseNames,
      amount,
    }),
    fkFeeItemName: subjects,
    houseNames,
    fkHousingName: houseNames,
    memo,
    mome: memo,
    leaderAuditTime,
    leadAuditTime: leaderAuditTime,
  }
}

const jointRowKeys = ['leaderAuditTime', 'objPersonName', 'fkHousingName', 'amount'] as const
const isOtherFlow = ({ bill }: Flow) => bill.kind === 'RentOtherBill'

/** A line for each day or month on which money has moved, the newest first. */
const dateTotals = (rows: Flow[], length: number) =>
  groupBy(rows, ({ date }) => date.slice(0, length)).map((group) => {
    const staticDateStr = group[0]!.date.slice(0, length)
    return { staticDateStr, showDateStr: String(Number(staticDateStr.slice(-2))), ...flowTotalFields(group) }
  })

serveTo(seesMoney, leaseBaseApi, {
  getPageStaticFlowByYM: (query, w) =>
    page(dateTotals(flowsFor(w, query), Number(query.staticType) === 11 ? 7 : 10), query),
  /** Serves two pages: the calendar always sends `fkCompanyName`, the report of other flows only a day. */
  getDetailStaticFlowDetailYMD(query, w) {
    const found = flowsFor(w, query)
    return isGiven(query.fkCompanyName)
      ? page(jointPayments(w, found), query, (rows) => jointRow(w, rows))
      : page(found.filter(isOtherFlow), query, (flow) => flowRow(w, flow))
  },
  getPageStaticRentOtherFlow: (query, w) => page(dateTotals(flowsFor(w, query).filter(isOtherFlow), 10), query),
})
serveTo(seesMoney, appApi, {
  getFlowNewMonthDetailListBySix({ yearMonth, ...query }, w) {
    const named = jointRowKeys.filter((key) => isGiven(query[key]))
    const found = jointPayments(w, flowsFor(w, { yearMonth })).filter((rows) => {
      const row = rows.length > 1 && (jointRow(w, rows) as Record<string, unknown>)
      return row && named.every((key) => String(row[key]) === String(query[key]))
    })
    return page(found.flat(), query, (flow) => flowRow(w, flow))
  },
})
