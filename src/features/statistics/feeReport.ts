import type { Amount } from '@/utils/money'

/** Property fees of a month or a building. */
export interface FeeRow {
  staticDateStr?: string
  fkBuildingId?: string
  staticAmountVal?: Amount
  staticAmountValOk?: Amount
  staticAmountValUn?: Amount
}
export interface FeeReport {
  /** label of the total */
  staticDateStr?: string
  total?: Amount
  totalOk?: Amount
  totalUn?: Amount
  list?: FeeRow[]
}
