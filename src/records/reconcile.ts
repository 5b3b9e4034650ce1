import type { Amount } from '@/utils/money'

export const reconcileState = { pending: 2, agreed: 3, rejected: 4, reopened: 10 } as const

/** It can be put right until somebody has checked it, and again once it was reopened. */
export const isOpen = (status: unknown) =>
  [reconcileState.pending, reconcileState.reopened].some((open) => open === Number(status))

/** What an account should hold, and what the bank says. */
export interface AccountLine {
  fkAccountId?: string
  fkAccountName?: string
  surplusAble?: Amount
  surplusBank?: Amount
  /** whether this comparison says what the account held when its books began */
  begins?: boolean
  /** the bank's balance as a picture */
  picPaths?: string
}

/** An account compared with its bank at one moment; the form compares all accounts of a company at once. */
export interface RentReconcile extends AccountLine {
  id?: string
  status?: number
  flowNo?: string
  reconcileDate?: string
  /** the same moment, as the day's list calls it */
  flowTime?: string
  fkCompanyId?: string
  fkCompanyName?: string
  accountFormList?: AccountLine[]
}
