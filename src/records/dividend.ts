import { validAmount, decimal, minus, round, type Amount } from '../utils/money'

/** A shareholder's part of a company in percent, with the account for their money. */
export interface HolderRatio {
  id?: string
  companyId?: string
  companyName?: string
  /** the shareholder, as it is sent */
  peopleId?: string
  /** like `peopleId`, as it is stored */
  fkRentPeopleId?: string
  fkPeopleName?: string
  /** 7: a member of the team; otherwise only known as a shareholder */
  objPersonType?: number
  ratio?: Amount
  accountMemo?: string
  accountName?: string
  account?: string
  /** `account` if it was read from the shareholder's card, so that it isn't taken for a typed one */
  cardAccount?: string
  /** the day since which these shares apply */
  version?: string
  createTime?: string
}

/** The shareholders of a company, in the current or an earlier version. */
export interface Shareholders {
  fkCompanyId: string
  fkCompanyName: string
  version?: string
  list: HolderRatio[]
}

/** A person who holds shares. */
export interface Shareholder {
  id?: string
  name?: string
  mobile?: string
  accountMemo?: string
  accountName?: string
  account?: string
  memo?: string
  status?: number | string
}

/** Whether shares are valid: none is negative, and together they make 100 percent. */
export const sharesAddUp = (rows: readonly { ratio?: Amount }[]) =>
  rows.every(({ ratio }) => !ratio || Number(validAmount(ratio)) >= 0) &&
  rows.reduce((total, { ratio }) => total.plus(decimal(ratio)), decimal(0)).eq(100)

export interface DividendShare extends HolderRatio {
  name?: string
  /** their part of the distributed amount, before tax */
  amount1?: number
  /** tax that the shareholder pays */
  amount2?: Amount
  /** their part after tax */
  amount3?: number
  /** like `amount3`, as it is stored */
  amount?: number
}

/** A dividend (投资分红) that a company pays its shareholders. */
export interface RentInvest {
  id?: string
  type?: string
  typeDesc?: string
  houseFlag?: number
  objPersonName?: string
  fkCompanyId?: string
  companyId?: string
  fkCompanyName?: string
  fkProjectId?: string
  fkProjectName?: string
  fkFeeItemName?: string
  totalAmount?: Amount
  /** income tax on it */
  rateAmount?: Amount
  /** the distributed amount */
  factAmount?: number
  amount?: number
  financeTime?: string
  fkAccountId?: string
  fkAccountName?: string
  picPaths?: string
  memo?: string
  status?: number
  statusDesc?: string
  /** true if a payment of it is agreed to and not made yet; saving the dividend asks for approval again */
  agreed?: boolean
  investRollFormList?: DividendShare[]
}

export const distributedAmount = ({ totalAmount, rateAmount }: Pick<RentInvest, 'totalAmount' | 'rateAmount'>) =>
  round(minus(totalAmount, rateAmount))

/** A shareholder's part of the distributed amount, before and after their own tax. */
export function shareOf(whole: Amount, { ratio, amount2 }: DividendShare) {
  const amount1 = round(decimal(whole).times(decimal(ratio)).div(100).toString())
  return { amount1, amount3: round(minus(amount1, amount2)) }
}
