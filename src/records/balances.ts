import type { Amount } from '@/utils/money'

interface AccountBalances {
  id: string
  fkAccountName: string
  surplusAmountVal: Amount
}
export type BalancePart = 'in' | 'out' | 'creditor'
/** A company's account balances, debts, claims, and profit of the year. */
type CompanyBalances = { fkCompanyName: string; surplusAmountVal: Amount } & {
  [part in `${BalancePart}FeeTitle`]: string
} & { [part in `${BalancePart}AmountVal`]: Amount } & { [part in `${BalancePart}FeeList`]: AccountBalances[] }

/** The balances of all companies together. */
export interface Balances {
  inAmountVal: Amount
  surplusAmountVal: Amount
  creditorAmountVal: Amount
  outAmountVal: Amount
  /** deposits of others that the companies hold, and those that they have paid */
  depositAmountVal: Amount
  placedAmountVal: Amount
  retList: CompanyBalances[]
}

/** Balances, debts and claims at the end of a month. */
export interface MonthBalances {
  time: string
  cash: Amount
  debt: Amount
  netAssets: Amount
  inDebt: Amount
  outDebt: Amount
  deposits: Amount
  placed: Amount
}

interface ProfitItem {
  showItemName: string
  showItemVal: Amount
  showItemChild?: { oneFeeId: string; oneFeeName: string; oneAmounts: Amount }[]
}
/** A company's profit in a period, item by item; a subject's amount leads to its flows. */
export interface Profit {
  startDate: string
  houseNum: number
  houseSize: number
  inTotal: Amount
  outTotal: Amount
  surplusTotal: Amount
  showList: ProfitItem[]
}
