/** Money that has moved, as the registers and reports list it. */
export interface FlowRow {
  flowId: string
  /** which kind of bill it was paid on; 6 gathers several flows */
  fromFlowTableCode: number | string
  fromFlowTableName: string
  /** 收入 or 支出 */
  typeDesc: string
  staticAmountVal: number
  amount?: number
  fkHousingName?: string
  objPersonName?: string
  fkFeeItemName?: string
  cashDate?: string
  leaderAuditTime?: string
  memo?: string
  fkCompanyName?: string
  createName?: string
  createTime?: string
  /** 0 as long as somebody has to check it */
  finalAuditFlag?: number
}

/** by the code of the bills that money was paid on */
const pages: Record<number, string> = {
  1: '/pagesB/batch/batchPaymentAdd',
  3: '/pagesB/batch/decoration/detail',
  4: '/pagesC/batch/salary/detail',
  5: '/pagesC/batch/borrow/flowDetail',
}
/** Settlements that kept a deposit and left nothing to pay stand among what was earned, with no money of their own. */
export const evenSettlements = { RentAgreementBill: 7, RentContractBill: 8 }
const settlement = '/pagesC/rentHouse/clearRent/detail'

/** The page that shows money on a bill outside contracts. */
export const otherFlowPage = (id: string, comesIn: boolean): [path: string, query: object] => [
  comesIn ? '/pagesC/batch/finance/detailReceive' : '/pagesC/batch/finance/detail',
  { id, optState: 2 },
]

/** The page that shows money which has moved, or is to; nothing for a kind that has none. */
export function flowPage(code: unknown, id: string, comesIn?: boolean): [path: string, query: object] | undefined {
  const side = Object.values(evenSettlements).indexOf(Number(code))
  if (side >= 0) return [settlement, { id, checkStatus: true, billType: side + 1 }]
  if (Number(code) === 2) return comesIn === undefined ? undefined : otherFlowPage(id, comesIn)
  const page = pages[Number(code)]
  if (!page) return undefined
  if (Number(code) === 1) return [page, { id, title: '详情', detailState: 2 }]
  return [page, { id, optState: 2 }]
}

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
  appQuery: object
  objPersonName?: string
  houseNames?: string
  fkFeeItemName?: string
  fromFlowTableName: string
  amount: number
  cashDate?: string
  memo?: string
}
