/** An owner contract as it is handed from one colleague to another. */
export interface KeptContract {
  id: string
  name: string
  houseNames?: string
  houseSizes?: number
  periodUnitDesc?: string
  priceIssue?: number | string
  fkEnterpriseEmpName?: string
  signDate?: string
}

/** What a colleague looks after, in the order of its codes, which begin with 1. */
export const keptKinds = ['业主合约', '出租合约', '业主', '租客'] as const
