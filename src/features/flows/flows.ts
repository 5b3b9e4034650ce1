import type { Answer } from '@/api/endpoints'
import type { FlowRow } from '@/records/flow'
import { usePage } from '@/shell/page'
import { joined } from '@/utils/common'

/** Opens the page that shows a flow, where there is one. */
export function useFlowDetail() {
  const { openLink } = usePage()
  return ({ linkUrl }: FlowRow) => linkUrl && openLink(linkUrl)
}

/** What a flow is called: its rooms and whose it is. */
export const flowTitle = ({ fkHousingName, objPersonName }: Partial<FlowRow>) => joined(fkHousingName, objPersonName)

/** A flow as a row of a list, perhaps under its day. */
export interface ListedFlow extends FlowRow {
  id: string
  day?: string
}

/** Reports tell of the same flow under different names. */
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

export type Load = (query: object) => Promise<Answer>

/** A report's list as flows. */
export const asFlows = (load: Load) => async (query: object) => {
  const answer = await load(query)
  const rows: object[] = answer.data ?? []
  return { ...answer, data: rows.map(flowOf) }
}

/** One by one what a report groups by days, since a day may go on with the next page. */
export const oneByOne =
  <Row>(load: Load, rowsOf: (day: any) => Row[], dayOf: (day: any) => string) =>
  async (query: object) => {
    const answer = await load(query)
    const days: unknown[] = answer.data ?? []
    return { ...answer, data: days.flatMap((group) => rowsOf(group).map((row) => ({ ...row, day: dayOf(group) }))) }
  }

/** Whether somebody still has to check money, as a word with its tone. */
export const stateOf = ({ finalAuditFlag }: Pick<FlowRow, 'finalAuditFlag'>) =>
  finalAuditFlag === 0 ? (['审核中', 'orange'] as const) : (['已收支', finalAuditFlag === 1 ? 'grey' : ''] as const)
