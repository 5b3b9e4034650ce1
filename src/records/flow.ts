/** A flow, money that has moved, in registers and reports. */
export interface FlowRow {
  flowId: string
  /** the page that shows it, if there is one */
  linkUrl?: string
  /** the kind of bill that it paid; 6 sums up several flows */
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
  /** 0: not reviewed yet */
  finalAuditFlag?: number
  /** true for the bank's fee of a transfer, which can only be deleted together with that */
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
  /** 1: the day has more flows than `dataList` */
  sizeModel?: number
}

/** Filters of a list of flows, by the service's names. */
export interface FlowFilter {
  startTime?: string
  endTime?: string
  personId?: string
  itemId?: string
  houseId?: string
  fkCompanyId?: string
  inOutType?: string
}

/** A flow in the list behind a subject's total. */
export interface SubjectFlow {
  id: string
  /** the page that shows it, if there is one */
  appUrl?: string
  objPersonName?: string
  houseNames?: string
  fkFeeItemName?: string
  fromFlowTableName: string
  amount: number
  cashDate?: string
  memo?: string
}
