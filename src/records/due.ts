/** What is to be received and to be paid up to a month's end, ready to be read. */
export interface DueSummary {
  amountShoundIn: string
  shoundInAllNum: number
  /** of these overdue */
  shoundInNotNum: number
  shoundInMemo: string
  amountShoundOut: string
  shoundOutAllNum: number
  shoundOutNotNum: number
  shoundOutMemo: string
}
