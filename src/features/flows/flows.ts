import type { Answer } from '@/api/endpoints'
import type { FlowRow } from '@/records/flow'
import { usePage } from '@/shell/page'
import { joinedNames } from '@/utils/common'

/** Returns a function that opens the page of a flow, if it has one. */
export function useFlowDetail() {
  const { openLink } = usePage()
  return ({ linkUrl }: FlowRow) => linkUrl && openLink(linkUrl)
}

/** A flow's title: its rooms and the person. */
export const flowTitle = ({ fkHousingName, objPersonName }: Partial<FlowRow>) =>
  joinedNames(fkHousingName, objPersonName)

/** A flow as a row of a list, perhaps under its day. */
export interface ListedFlow extends FlowRow {
  id: string
  day?: string
}

/** Converts a row of any report to a flow, since their field names differ. */
export function flowOf(row: Record<string, any>): ListedFlow {
  const id = row.flowId ?? row.id
  return {
    ...row,
    id,
    flowId: id,
    fromFlowTableName: row.fromFlowTableName ?? '',
    typeDesc: row.typeDesc ?? { 1: '收入', 2: '支出' }[row.type as number] ?? '',
    staticAmountVal: row.staticAmountVal ?? row.amount ?? row.money ?? row.total ?? 0,
    amount: row.amount ?? row.staticAmountVal ?? row.money ?? 0,
    fkHousingName: row.fkHousingName ?? row.houseNames ?? row.houseName ?? row.fkHouseName,
    objPersonName: row.objPersonName ?? row.personName,
    fkFeeItemName: row.fkFeeItemName ?? row.feeName ?? row.itemName ?? row.staticFeeItemName,
    cashDate: row.cashDate ?? row.time,
    memo: row.memo ?? row.mome,
  }
}

export type ReportLoader = (query: object) => Promise<Answer>

/** Wraps a report's endpoint so that it returns flows. */
export const asFlows = (load: ReportLoader) => async (query: object) => {
  const answer = await load(query)
  const rows: object[] = answer.data ?? []
  return { ...answer, data: rows.map(flowOf) }
}

/** Wraps an endpoint that groups rows by day, so that it returns single rows: a day may continue on the next page. */
export const ungroupDays =
  <Row>(load: ReportLoader, rowsOf: (day: any) => Row[], dayOf: (day: any) => string) =>
  async (query: object) => {
    const answer = await load(query)
    const days: unknown[] = answer.data ?? []
    return { ...answer, data: days.flatMap((group) => rowsOf(group).map((row) => ({ ...row, day: dayOf(group) }))) }
  }

/** The state of a flow, reviewed or not, as a word with its tone. */
export const flowState = ({ finalAuditFlag }: Pick<FlowRow, 'finalAuditFlag'>) =>
  finalAuditFlag === 0 ? (['审核中', 'orange'] as const) : (['已收支', finalAuditFlag === 1 ? 'grey' : ''] as const)
