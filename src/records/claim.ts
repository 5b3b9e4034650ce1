/** Money that somebody has spent for a company and claims back. */
export interface Expense {
  id?: string
  fkCompanyId: string
  fkCompanyName: string
  applyAmounts: string
  picPaths?: string
  memo: string
  applyTime: string
}
/** A claim in a list. */
export interface ExpenseRow extends Expense {
  id: string
  endTime: string
  weekName: string
  objPersonName?: string
}
export const claimStates = { pending: 2, handled: 3 } as const
