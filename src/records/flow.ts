/** Money that has moved, as the registers and reports list it. */
export interface FlowRow {
  flowId: string
  /** the page that shows it, where there is one */
  linkUrl?: string
  /** which kind of bill it was paid on; 6 gathers several flows */
  fromFlowTableCode?: number | string
  fromFlowTableName: string
  /** 收入 or 支出, or 划转 between accounts */
  typeDesc: string
  staticAmountVal: number
  amount?: number
  fkHousingName?: string
  objPersonName?: string
  fkFeeItemName?: string
  cashDate?: string
  memo?: string
  fkCompanyName?: string
  createName?: string
  createTime?: string
  /** 0 as long as somebody has to check it */
  finalAuditFlag?: number
  /** what the bank kept of a transfer, and is taken back with it alone */
  isFee?: boolean
}

/** The page that shows money on a bill outside contracts. */
export const otherFlowPage = (id: string, comesIn: boolean): [path: string, query: object] => [
  comesIn ? '/pagesC/batch/finance/detailReceive' : '/pagesC/batch/finance/detail',
  { id, optState: 2 },
]

/** The flows of one day. */
export interface FlowDay {
  time: string
  inTotal?: number
  outTotal?: number
  surTotal?: number
  dataList: FlowRow[]
  /** 1: there are more than these */
  sizeModel?: number
}

/** What a list of flows is narrowed to, by the keys under which the service knows it. */
export interface FlowFilter {
  startTime?: string
  endTime?: string
  personId?: string
  itemId?: string
  houseId?: string
  fkCompanyId?: string
  inOutType?: string
}

/** A flow behind the figure of a subject, with the page that shows it. */
export interface SubjectFlow {
  id: string
  appUrl: string
  objPersonName?: string
  houseNames?: string
  fkFeeItemName?: string
  fromFlowTableName: string
  amount: number
  cashDate?: string
  memo?: string
}
