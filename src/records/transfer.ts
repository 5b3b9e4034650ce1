import type { Amount } from '@/utils/money'

/** Forms send `submitted`. That moves both balances, after which there is nothing left to check. */
export const transferState = { draft: 1, submitted: 2, checked: 3 } as const
export const transferStates = [
  { id: transferState.draft, name: '草稿' },
  { id: transferState.submitted, name: '待审' },
  { id: transferState.checked, name: '已审' },
] as const
export const hasMoved = ({ status }: Record<string, any>) => Number(status) !== transferState.draft

/** Money that a company moves between two of its own accounts. */
export interface RentTransfer {
  id?: string
  /** one of `transferStates` */
  status?: number
  type?: string
  financeTime?: string
  fkCompanyId?: string
  fkCompanyName?: string
  /** the company once more, as the service gives it */
  fromFkCompanyId?: string
  fromFkCompanyName?: string
  fromFkAccountId?: string
  fromFkAccountName?: string
  /** what the paying account holds */
  fromFkAccountAmount?: Amount
  /** whether nobody has said yet what its bank shows */
  neverCompared?: boolean
  toFkAccountId?: string
  toFkAccountName?: string
  transferAmount?: Amount
  /** what the bank keeps */
  commit?: Amount
  /** what arrives */
  amount?: Amount
  picPaths?: string
  memo?: string
}
