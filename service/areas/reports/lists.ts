/*
 * Serves the lists of flows behind the figures of other pages. Each endpoint picks its flows from
 * the ledger, the finance report or a board, narrowed by the page's query, and turns them into
 * rows with `flowRow`. The lists by day go through `pageByDay`, which cuts the page first and then
 * groups what is left, so a day can be split between two pages. The others hand their flows to
 * `page` as one plain list.
 */
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { groupBy } from '../../../src/utils/groupBy'
import { isGiven, page, rowsOnPage } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { boardFlows } from '../../model/dues'
import { seesMoney } from '../../model/people'
import { sortByAmount, reportFlows } from './finance'
import { earningsFor, earningsIdPattern, flowRow, flowsFor } from './ledger'

/**
 * Values stay as the page sent them, so a number may come as text. Handlers convert with `Number`
 * before they compare, as with `type` and `objectType` below.
 */
type Query = Record<string, any>

/** Its size counts rows, not days. */
export const pageByDay = <Row>(
  rows: Row[],
  query: Query,
  day: (row: Row) => string,
  show: (day: string, rows: Row[]) => object,
) =>
  reply(
    groupBy(rowsOnPage(rows, query), day).map((group) => show(day(group[0]!), group)),
    { recordCount: rows.length },
  )

/** The flows on contracts' bills of these `types`. */
const contractFlows = (kind: string, types: (query: Query) => number[]) => (query: Query, w: World) =>
  pageByDay(
    flowsFor(w, query).filter(({ bill }) => bill.kind === kind && types(query).includes(bill.doc.type)),
    query,
    ({ date }) => date,
    (time, rows) => ({
      time,
      list: rows.map((flow) => ({ ...flowRow(w, flow), fromBillPayId: flow.id, billType: flow.bill.doc.type })),
    }),
  )

// Unlike the contract lists, this one filters by neither kind nor type of bill, and the day goes
// out as `staticDateStr` instead of `time`.
serveTo(seesMoney, appApi, {
  detailAllFlow: (query, w) =>
    pageByDay(
      flowsFor(w, query),
      query,
      ({ date }) => date,
      (staticDateStr, rows) => ({ staticDateStr, list: rows.map((flow) => flowRow(w, flow)) }),
    ),
})
// Flows on agreement bills of type 4 are left out. For contracts, a `type` of 3 or "3" gives type
// 3 alone; any other value, a missing one too, gives 1 and 2.
serveTo(seesMoney, leaseApi, {
  getAgreementFlowList: contractFlows('RentAgreementBill', () => [1, 2, 3, 5, 6, 7]),
  getContractFlowList: contractFlows('RentContractBill', ({ type }) => (Number(type) === 3 ? [3] : [1, 2])),
})

/** The flows behind a figure of a report. */
export const listReportFlows = (query: Query, w: World) =>
  page(reportFlows(w, query), query, (flow) => flowRow(w, flow))
// Sorting has to come before `page`, or each page would only be ranked within itself.
serveTo(seesMoney, appApi, {
  /** the whole ranking, of which the report shows the beginning */
  financeReportFormsByDetail: (query, w) =>
    page(sortByAmount(reportFlows(w, query)), query, (flow) => flowRow(w, flow)),
})
serveTo(seesMoney, workOvertimeApi, { financeByItemDetail: listReportFlows })
// `objectType` runs opposite to the side that `boardFlows` takes: 1 becomes 2, and everything
// else, a missing value too, becomes 1.
serveTo(seesMoney, newfunctionApi, {
  /** the flows behind a board's "本月已收" or "本月已付" */
  getThisMonthFlow: (query, w) =>
    page(boardFlows(w, Number(query.objectType) === 1 ? 2 : 1, query), query, (flow) => flowRow(w, flow)),
})

serveTo(seesMoney, leaseBaseApi, {
  /** The flows behind a subject's figure, on any level. Chosen days replace the period. */
  getDetailStaticFeeItemByCompany({ fkFeeItemOneId, dateRangeType, ...query }, w) {
    // One end is enough: with only a first day given, `dateRangeType` is dropped as well.
    const chosen = isGiven(query.staticBegTime) || isGiven(query.staticEndTime)
    // The statement in `profit.ts` sends ids made by `earningsId`, which hold side and subject. A
    // plain subject id does not match, and the empty array leaves `earned` undefined, which below
    // selects `flowsFor`.
    const [earned, inOutType, subject] = earningsIdPattern.exec(fkFeeItemOneId) ?? []
    const about = { ...query, ...(!chosen && { dateRangeType }) }
    // `about` is spread last, so an `inOutType` in the query itself wins over the one in the id.
    const found = earned
      ? earningsFor(w, { fkFeeItemId: subject, inOutType, ...about })
      : flowsFor(w, { fkFeeItemId: fkFeeItemOneId, ...about })
    return page(found, query, (flow) => flowRow(w, flow))
  },
})
