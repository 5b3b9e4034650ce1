import type { Amount } from '@/utils/money'

/** A decision on a step of an approval: "3" agree, "4" reject. */
export interface Decision {
  /** the number 3 until the user touches the preset choice */
  status: 3 | '3' | '4'
  memo: string
  /** the `seen` values of the decided rows: the service refuses the decision if one has changed since */
  seen?: string[]
}

/** Fields of rows that the user decides on. */
export interface DecisionRow {
  seen?: string
  /**
   * warnings for the cashier: the payee's account has changed, the money has left before, or a tenant who gets a refund
   * owes something
   */
  accountNews?: string
  /** the days that are proposed for the booking, with a comma between them; the money may not have moved yet */
  paidOn?: string
}
export const seenValues = (rows: readonly DecisionRow[]) => rows.flatMap(({ seen }) => seen ?? [])

/** What the ticked rows come to. A dialog shows it, since it covers the rows. */
export interface TickedTotals {
  selectNum: number
  selectAmount: Amount
  /** the income in it, if some rows are expenses */
  selectIncome?: Amount
}

export interface BookingDecision extends Decision {
  cashDate: string
  fkAccountId: string
  fkAccountName: string
  /** the vouchers */
  picPaths: string
}

export const hasAgreed = ({ status }: Pick<Decision, 'status'>) => Number(status) === 3
