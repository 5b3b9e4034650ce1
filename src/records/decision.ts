/** What someone decides on a step of an approval: "3" agree, "4" reject. */
export interface Decision {
  /** the number 3 as long as nobody has touched the preset choice */
  status: 3 | '3' | '4'
  memo: string
  /** what the rows stood for when they were decided on: the service refuses what has changed since */
  seen?: string[]
}

/** Rows that are decided on say what they stand for. */
export interface Seen {
  seen?: string
  /** what whoever pays has to know: the account has changed since it was agreed to */
  accountNews?: string
  /** the day on which the money has moved, as whoever registered it says */
  paidOn?: string
}
export const seenIn = (rows: readonly Seen[]) => rows.flatMap(({ seen }) => seen ?? [])

export interface Payment extends Decision {
  cashDate: string
  fkAccountId: string
  fkAccountName: string
  /** the vouchers */
  picPaths: string
}

export const agrees = ({ status }: Pick<Decision, 'status'>) => Number(status) === 3
