import type { Amount } from '@/utils/money'

/** A bill to an owner, in the lists behind a report. */
export interface OwnerBillRow {
  id?: string
  houseName?: string
  houseSize?: number | string
  amount?: Amount
  billName?: string
  /** 1: a bill of an owner's contract; otherwise one without a contract */
  dataFlag?: number
  dataBillId: string
}

export const billStates = [
  { id: null, name: '全部' },
  { id: 0, name: '未付' },
  { id: 1, name: '已付' },
]

export const ownerBillPage = ({ dataFlag, dataBillId: id }: OwnerBillRow) =>
  [Number(dataFlag) === 1 ? '/pagesB/rentContarct/billDetail' : '/pagesC/noHouseBill/pay/detail', { id }] as const
