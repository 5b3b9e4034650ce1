import { appApi } from '../../../src/api/appApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { FlowDay } from '../../../src/records/flow'
import { groupBy } from '../../../src/utils/groupBy'
import { given, page, searchText } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { seesMoney } from '../../model/people'
import { period } from '../../model/period'
import { balanceOf, flowRow, flowsFor } from './ledger'
import { storeSheet } from './spreadsheet'

/** how many flows of a day stand in a list of days; the others have a list of their own */
const most = 20

/** Who looks for something is shown all of it. */
const narrowed = (query: Record<string, any>) =>
  searchText(query) || ['personId', 'itemId', 'houseId', 'inOutType'].some((key) => given(query[key]))

const heads = ['日期', '收支类型', '流水来源', '房源', '对象', '科目', '金额', '所属公司', '备注']

function flowSheet(w: World, query: Record<string, any>) {
  const flows = flowsFor(w, query)
  const rows = flows.map((flow) => {
    const row = flowRow(w, flow)
    const { cashDate, typeDesc, fromFlowTableName, houseNames, objPersonName, fkFeeItemName, memo } = row
    const about = [cashDate, typeDesc, fromFlowTableName, houseNames, objPersonName, fkFeeItemName]
    return [...about, flow.direction === 1 ? flow.amount : -flow.amount, row.fkCompanyName, memo]
  })
  const sum = ['合计', '', '', '', '', '', balanceOf(flows).left]
  return storeSheet(w, '流水', query, period(w.today, query), [heads, ...rows, sum])
}

serveTo(seesMoney, appApi, {
  /** A month's flows by day, or those of the days that the filter names. */
  getAllFlowStaticByMonth: (query, w) =>
    page(
      groupBy(flowsFor(w, query), ({ date }) => date),
      query,
      (rows): FlowDay => {
        const { received: inTotal, paid: outTotal, left: surTotal } = balanceOf(rows)
        const dataList = (narrowed(query) ? rows : rows.slice(0, most)).map((flow) => flowRow(w, flow))
        const sizeModel = Number(dataList.length < rows.length)
        return { time: rows[0]!.date, inTotal, outTotal, surTotal, dataList, sizeModel }
      },
    ),
  getPageStaticFlowByYM: (query, w) => page(flowsFor(w, query), query, (flow) => flowRow(w, flow)),
})
serveTo(seesMoney, workOvertimeApi, {
  getExcel: ({ yearMonthDay, fkCompanyId }, w) => flowSheet(w, { yearMonth: yearMonthDay, fkCompanyId }),
  getExcelByQuery: (query, w) => flowSheet(w, query),
})
