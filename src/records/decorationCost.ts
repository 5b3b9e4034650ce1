import type { Amount } from '@/utils/money'

/** Decoration costs by groups of subjects, their subjects, and who is paid: what is due, settled and open. */
export interface CostGroup {
  twoFeeName: string
  twoTotal?: Amount
  twoTotalOk?: Amount
  twoTotalUn?: Amount
  twoList?: CostSubject[]
}
export interface CostSubject {
  threeFeeId: string
  threeFeeName: string
  threeTotal?: Amount
  threeTotalOk?: Amount
  threeTotalUn?: Amount
  threeList?: CostPayee[]
}
export interface CostPayee {
  objPersonId: string
  objPersonName: string
  amount?: Amount
  amountOk?: Amount
  amountUn?: Amount
}
