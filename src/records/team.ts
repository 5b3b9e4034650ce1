import type { Right } from './account'

/** A team: a company's own data space. */
export interface Enterprise {
  id?: string
  fullName?: string
  simpleName?: string
  registerDate?: string
  chargePeople?: string
  mobile?: string
  /** the district: a code in the team's form, a name in its profile */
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
  /** its line of business */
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
  /** number of members */
  number?: number
  createName?: string
  createTime?: string
  /** 1: founded by the user */
  isCreate?: number
  /** what the user gives up by dissolving the team, as text; only for its founder */
  atStake?: string
  /** the user's rights there */
  rights?: Right[]
}

/** A request to join a team, on which an administrator of that team decides. */
export interface AuditApply {
  fkEnterpriseId: string
  fkEnterpriseName: string
  fkEnterpriseEmpName: string
  applyTime: string
  /** 1 waiting, 2 accepted, -1 refused */
  status: number
  statusDesc: string
  /** the reason for the decision */
  auditMemo?: string
}

/** The current team's profile for its members. */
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
  /** 1: founded by the user */
  isCreate: number
  /** what the user gives up by deleting the team, as text; only for its founder */
  atStake?: string
}

/** The QR code for joining a team, with its validity in seconds. */
export interface JoinCode {
  imgUrl: string
  ttl?: number
}

/** A request to join as the team's administrators see it, with its outcome. */
export interface JoinApplication extends Pick<AuditApply, 'fkEnterpriseName' | 'fkEnterpriseEmpName' | 'applyTime'> {
  id: string
  mobile: string
  /** 1 waiting, 2 accepted, -1 refused */
  auditStatus: number
  auditMemo: string
  fkCompanyName: string
  roleNames: string
}

export const joinStateNames: Record<string, { word: string; tone: string }> = {
  1: { word: '待审核', tone: 'orange' },
  2: { word: '通过', tone: 'green' },
  '-1': { word: '未通过', tone: 'red' },
}
