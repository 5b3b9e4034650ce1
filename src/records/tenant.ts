import type { RentFollow } from './follow'

/** Who a counterpart is, and the paper that tells so. */
export interface Identity {
  /** 1 a person, all else a company */
  properties?: number | string
  idname?: string
  idno?: string
  address?: string
}

/** Whoever is on the other side of contracts. */
export interface Counterpart extends Identity {
  id?: string
  name: string
  tel?: string
  /** who looks after them */
  fkEnterpriseEmpId?: string
  fkEnterpriseEmpName?: string
  /** 0: deleted */
  status?: number
  followList?: RentFollow[]
}

/** Whoever rents rooms, or may rent some. */
export interface RentTenant extends Counterpart {
  /** what they are looking for */
  memo?: string
  /** words of the team's own, with their names */
  source?: number | string
  sourceDesc?: string
  sector?: number | string
  sectorDesc?: string
  sizeType?: number | string
  sizeTypeDesc?: string
}
