/** Somebody's wish to join a team; an administrator of that team decides. */
export interface AuditApply {
  fkEnterpriseId: string
  fkEnterpriseName: string
  fkEnterpriseEmpName: string
  applyTime: string
  /** 1 waiting, 2 accepted, -1 refused */
  status: number
  statusDesc: string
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
