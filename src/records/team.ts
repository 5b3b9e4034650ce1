import type { Right } from './account'

/** A team: a company's own data space. */
export interface Enterprise {
  id?: string
  fullName?: string
  simpleName?: string
  registerDate?: string
  chargePeople?: string
  mobile?: string
  /** the district: by its code in the form of a team, by its name in that of the team's profile */
  fkAreaName?: string
  fkAreaId?: string
  province?: string
  city?: string
  area?: string
  areaNameShow?: string
  address?: string
  lat?: number
  lng?: number
  topImg?: string
  /** the credit code */
  code?: string
  fkClassId?: string
  fkClassName?: string
  /** what its business is */
  remark?: string
  /** 1 in use, 0 stopped */
  status?: number
  /** 1: shown on the platform */
  online?: number
}

/** One of the user's teams in the list of them. */
export interface TeamRow {
  fkEnterpriseId: string
  fkEnterpriseName: string
  simpleName?: string
  /** how many people belong to it */
  number?: number
  createName?: string
  createTime?: string
  /** 1: the user made it */
  isCreate?: number
  /** what the user may do there */
  rights?: Right[]
}

/** Somebody's wish to join a team; an administrator of that team decides. */
export interface AuditApply {
  fkEnterpriseId: string
  fkEnterpriseName: string
  fkEnterpriseEmpName: string
  applyTime: string
  /** 1 waiting, 2 accepted, -1 refused */
  status: number
  statusDesc: string
  /** why it was decided so */
  auditMemo?: string
}

/** The current team as its members see it. */
export interface TeamInfo {
  enterpriseId: string
  fullName: string
  shortName: string
  createName: string
  createTime: string
  phone: string
  /** the code of its region */
  address: string
  addressDetail: string
  logo: string
  /** 1: the user made it */
  isCreate: number
}

/** The QR picture that leads into a team, and for how many seconds it does. */
export interface JoinCode {
  imgUrl: string
  ttl?: number
}

/** The same wish as the team's administrators see it, with what came of it. */
export interface JoinApplication extends Pick<AuditApply, 'fkEnterpriseName' | 'fkEnterpriseEmpName' | 'applyTime'> {
  id: string
  mobile: string
  /** 1 waiting, 2 accepted, -1 refused */
  auditStatus: number
  auditMemo: string
  fkCompanyName: string
  roleNames: string
}

export const joinStates: Record<string, { word: string; tone: string }> = {
  1: { word: '待审核', tone: 'orange' },
  2: { word: '通过', tone: 'green' },
  '-1': { word: '未通过', tone: 'red' },
}
