import type { RentFollow } from './follow'

/** A counterpart's identity and its document. */
export interface Identity {
  /** 1 a person, all else a company */
  properties?: number | string
  idname?: string
  idno?: string
  address?: string
}

/** The counterpart of a contract: a tenant or an owner. */
export interface Counterpart extends Identity {
  id?: string
  name: string
  tel?: string
  /** the responsible member */
  fkEnterpriseEmpId?: string
  fkEnterpriseEmpName?: string
  /** 0: deleted */
  status?: number
  followList?: RentFollow[]
}

/** A tenant, or somebody who may become one. */
export interface RentTenant extends Counterpart {
  /** their requirements */
  memo?: string
  /** ids and names of the team's own words */
  source?: number | string
  sourceDesc?: string
  sector?: number | string
  sectorDesc?: string
  sizeType?: number | string
  sizeTypeDesc?: string
}
