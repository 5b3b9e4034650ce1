import { appApi } from '../../../src/api/appApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { FlowDay, FlowRow } from '../../../src/records/flow'
import { hasMoved } from '../../../src/records/transfer'
import { groupBy } from '../../../src/utils/groupBy'
import { isGiven, page, searchText, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { documentLink } from '../../model/documents'
import { seesMoney } from '../../model/people'
import { isWithin, period } from '../../model/period'
import { flowRow, flowsFor, flowTotals } from './ledger'
import { storeSpreadsheet } from './spreadsheet'

/** a day's own list has the others */
const mostPerDay = 20

/** Whether a query looks for something, so that all of it is shown. */
const isSearch = (query: Record<string, any>) =>
  searchText(query) || ['personId', 'itemId', 'houseId', 'inOutType'].some((key) => isGiven(query[key]))

const transferKind = 'RentTransfer'
/** Transfers between accounts. They are in no total, since the company still has the money. */
function transfersFor(w: World, query: Record<string, any>): Doc[] {
  if (['personId', 'itemId', 'houseId', 'inOutType'].some((key) => isGiven(query[key]))) return []
  const days = period(w.today, query)
  return select(transferKind, { keyWord: searchText(query), fkCompanyId: query.fkCompanyId }, w).filter(
    (one) => hasMoved(one) && isWithin(one.financeTime, days),
  )
}

function transferRow(w: World, doc: Doc): FlowRow {
  const { id, fromFkAccountName, toFkAccountName, transferAmount, financeTime, memo } = show(transferKind, doc, w)
  return {
    flowId: id,
    linkUrl: documentLink(w, id),
    fromFlowTableName: '内部转账',
    typeDesc: '划转',
    staticAmountVal: transferAmount,
    objPersonName: `${fromFkAccountName} → ${toFkAccountName}`,
    cashDate: financeTime,
    memo,
  }
}

const columnNames = ['日期', '收支类型', '流水来源', '房源', '对象', '科目', '金额', '所属公司', '备注']

function flowSpreadsheet(w: World, query: Record<string, any>) {
  const flows = flowsFor(w, query)
  const rows = flows.map((flow) => {
    const row = flowRow(w, flow)
    const { cashDate, typeDesc, fromFlowTableName, houseNames, objPersonName, fkFeeItemName, memo } = row
    const about = [cashDate, typeDesc, fromFlowTableName, houseNames, objPersonName, fkFeeItemName]
    return [...about, flow.direction === 1 ? flow.amount : -flow.amount, row.fkCompanyName, memo]
  })
  const sum = ['合计', '', '', '', '', '', flowTotals(flows).left]
  return storeSpreadsheet(w, '流水', query, period(w.today, query), [columnNames, ...rows, sum])
}

serveTo(seesMoney, appApi, {
  /**
   * The flows of a month, or of other chosen days, by day. `transfers` adds transfers between accounts, and is sent by
   * the page that deletes flows: its days have all of them, each with its whole amount.
   */
  getAllFlowStaticByMonth(query, w) {
    const flows = groupBy(flowsFor(w, query), ({ date }) => date)
    const transfers = query.transfers ? groupBy(transfersFor(w, query), ({ financeTime }) => financeTime) : []
    const flowsOn = new Map(flows.map((rows) => [rows[0]!.date, rows]))
    const transfersOn = new Map(transfers.map((some) => [some[0]!.financeTime as string, some]))
    const days = [...new Set([...flowsOn.keys(), ...transfersOn.keys()])].sort().reverse()
    return page(days, query, (time): FlowDay => {
      const [rows, moved] = [flowsOn.get(time) ?? [], transfersOn.get(time) ?? []]
      const { received: inTotal, paid: outTotal, left: surTotal } = flowTotals(rows)
      const shown = query.transfers || isSearch(query) ? rows : rows.slice(0, mostPerDay)
      // the row of a transfer includes its fee
      const own = shown.filter(({ bill }) => !moved.some(({ id }) => id === bill.doc.id))
      const dataList = [...moved.map((transfer) => transferRow(w, transfer)), ...own.map((flow) => flowRow(w, flow))]
      return { time, inTotal, outTotal, surTotal, dataList, sizeModel: Number(shown.length < rows.length) }
    })
  },
  getPageStaticFlowByYM: (query, w) => page(flowsFor(w, query), query, (flow) => flowRow(w, flow)),
})
serveTo(seesMoney, workOvertimeApi, {
  getExcel: ({ yearMonthDay, fkCompanyId }, w) => flowSpreadsheet(w, { yearMonth: yearMonthDay, fkCompanyId }),
  getExcelByQuery: (query, w) => flowSpreadsheet(w, query),
})
