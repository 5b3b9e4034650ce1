import type { Amount } from '@/utils/money'

/** Forms send `submitted`, which changes both balances at once; nothing is left to approve after that. */
export const transferStates = { draft: 1, submitted: 2, checked: 3 } as const
export const transferTabs = [
  { id: transferStates.draft, name: '草稿' },
  { id: transferStates.submitted, name: '待审' },
  { id: transferStates.checked, name: '已审' },
] as const
export const hasMoved = ({ status }: Record<string, any>) => Number(status) !== transferStates.draft

/** A transfer between two accounts of a company. */
export interface RentTransfer {
  id?: string
  /** one of `transferStates` */
  status?: number
  type?: string
  financeTime?: string
  fkCompanyId?: string
  fkCompanyName?: string
  /** like `fkCompanyId` and `fkCompanyName`, as the service answers them */
  fromFkCompanyId?: string
  fromFkCompanyName?: string
  fromFkAccountId?: string
  fromFkAccountName?: string
  /** balance of the paying account */
  fromFkAccountAmount?: Amount
  /** true if the account has never been compared with its bank */
  neverCompared?: boolean
  toFkAccountId?: string
  toFkAccountName?: string
  transferAmount?: Amount
  /** the bank's fee */
  commit?: Amount
  /** the amount received */
  amount?: Amount
  picPaths?: string
  memo?: string
}
