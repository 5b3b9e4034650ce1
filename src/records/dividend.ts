import { amount, decimal, minus, round, type Amount } from '../utils/money'

/** What somebody holds of a company, in percent, and where their money goes. */
export interface HolderRatio {
  id?: string
  companyId?: string
  companyName?: string
  /** the shareholder, as it is sent */
  peopleId?: string
  /** the same, as it is stored */
  fkRentPeopleId?: string
  fkPeopleName?: string
  /** 7: works in the team, else known to it only as a shareholder */
  objPersonType?: number
  ratio?: Amount
  accountMemo?: string
  accountName?: string
  account?: string
  /** the day since which this is so */
  version?: string
  createTime?: string
}

/** Who holds a company, now or by one of its versions. */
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

/** The shares of a company are all there: no part of it belongs to nobody, or to two. */
export const isWhole = (rows: readonly { ratio?: Amount }[]) =>
  rows.every(({ ratio }) => !ratio || Number(amount(ratio)) >= 0) &&
  rows.reduce((total, { ratio }) => total.plus(decimal(ratio)), decimal(0)).eq(100)

export interface DividendShare extends HolderRatio {
  name?: string
  /** of what is distributed */
  amount1?: number
  /** tax that the shareholder pays */
  amount2?: Amount
  /** what is left for them */
  amount3?: number
  /** the same, as it is stored */
  amount?: number
}

/** What a company pays its shareholders of an investment. */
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
  /** what is distributed */
  factAmount?: number
  amount?: number
  financeTime?: string
  fkAccountId?: string
  fkAccountName?: string
  picPaths?: string
  memo?: string
  status?: number
  statusDesc?: string
  investRollFormList?: DividendShare[]
}

export const distributed = ({ totalAmount, rateAmount }: Pick<RentInvest, 'totalAmount' | 'rateAmount'>) =>
  round(minus(totalAmount, rateAmount))

/** What of it falls to one shareholder, before and after their own tax. */
export function shareOf(whole: Amount, { ratio, amount2 }: DividendShare) {
  const amount1 = round(decimal(whole).times(decimal(ratio)).div(100).toString())
  return { amount1, amount3: round(minus(amount1, amount2)) }
}
