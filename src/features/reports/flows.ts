import type { FlowRow } from '@/records/flow'

const readOnly = { optState: 2 }

/** The page that shows a flow, with its query; nothing for a kind that has none. */
export function flowDetail(flow: FlowRow): [path: string, query: object] | undefined {
  const { flowId: id, cashDate = '', leaderAuditTime = '', objPersonName = '', fkHousingName = '', amount = 0 } = flow
  switch (Number(flow.fromFlowTableCode)) {
    case 1:
      return ['/pagesB/batch/batchPaymentAdd', { id, title: '详情', detailState: 2 }]
    case 2:
      if (flow.typeDesc === '收入') return ['/pagesC/batch/finance/detailReceive', { id, ...readOnly }]
      if (flow.typeDesc === '支出') return ['/pagesC/batch/finance/detail', { id, ...readOnly }]
      return
    case 3:
      return ['/pagesB/batch/decoration/detail', { id, ...readOnly }]
    case 4:
      return ['/pagesC/batch/salary/detail', { id, ...readOnly }]
    case 5:
      return ['/pagesC/batch/borrow/flowDetail', { id, ...readOnly }]
    case 6:
      return [
        '/pagesC/statistics/incomeExpensesFlow/totalDetail',
        { cashDate, leaderAuditTime, objPersonName, fkHousingName, amount },
      ]
  }
}
/** What a flow is called: its rooms and whose it is. */
export const flowTitle = ({ fkHousingName, objPersonName }: Partial<FlowRow>) =>
  [fkHousingName, objPersonName].filter(Boolean).join('-')
