import type { BillLine } from '@/records/otherBill'

/** A subject of decoration work with what it costs. */
export interface NovationLine extends BillLine {
  billActive?: string
  billDate?: string
}
