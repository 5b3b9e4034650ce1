/** What a period brought: clients, or follow-ups of a kind. `type` names the list behind it. */
export interface AnalysisFigure {
  type: number
  typeDesc: string
  count?: number
}
/** How often somebody showed rooms. */
export interface ViewingRank {
  name: string
  count?: number
  fkEnterpriseEmpId?: string
}

/** What somebody signed and collected. */
export interface SigningRank {
  personName: string
  count?: number
  amount?: number | string
  fkEnterpriseEmpId?: string
}
export interface CompanySignings {
  fkCompanyName: string
  count?: number
  amount?: number | string
  list?: SigningRank[]
}
/** A lease behind these figures. */
export interface SignedLease {
  id: string
  /** 1: renews an earlier one */
  reletFlag?: number
  houseNames?: string
  name?: string
  priceIssue?: number | string
  fkCompanyName?: string
  createName?: string
  createTime?: string
}
/** Money behind them; `id` is that of its bill. */
export interface Collected {
  id: string
  houseName?: string
  objPersonName?: string
  fkFeeItemName?: string
  billDate?: string
  auditAmount?: number | string
  createName?: string
  createTime?: string
}
