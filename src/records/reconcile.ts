import type { Amount } from '@/utils/money'

export const reconcileStates = { pending: 2, agreed: 3, rejected: 4, reopened: 10 } as const

/** Whether a comparison can still be corrected: until it is approved or rejected, and after it was reopened. */
export const isComparisonOpen = (status: unknown) =>
  [reconcileStates.pending, reconcileStates.reopened].some((open) => open === Number(status))

/** An account's balance in the books and at the bank. */
export interface AccountLine {
  fkAccountId?: string
  fkAccountName?: string
  surplusAble?: Amount
  surplusBank?: Amount
  /** true if this comparison sets the account's opening balance */
  begins?: boolean
  /** the bank's balance as a picture */
  picPaths?: string
}

/** A comparison of an account with its bank at one moment; the form compares all accounts of a company at once. */
export interface RentReconcile extends AccountLine {
  id?: string
  status?: number
  flowNo?: string
  reconcileDate?: string
  /** like `reconcileDate`, the time of the comparison, in the list of a day */
  flowTime?: string
  fkCompanyId?: string
  fkCompanyName?: string
  accountFormList?: AccountLine[]
}
