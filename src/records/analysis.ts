/** The number of new clients, or of follow-ups of a kind, in a period. `type` selects the list behind it. */
export interface AnalysisFigure {
  type: number
  typeDesc: string
  count?: number
}
/** The number of viewings of a member. */
export interface ViewingRank {
  name: string
  count?: number
  fkEnterpriseEmpId?: string
}

/** The leases that a member signed, and the amount collected. */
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
/** A lease in the list behind the signing figures. */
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
/** A collected amount in the list behind the signing figures; `id` is that of its bill. */
export interface CollectedAmount {
  id: string
  houseName?: string
  objPersonName?: string
  fkFeeItemName?: string
  billDate?: string
  auditAmount?: number | string
  createName?: string
  createTime?: string
}
