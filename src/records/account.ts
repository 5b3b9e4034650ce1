import type { Amount } from '../utils/money'

/** The answer to a login. */
export interface LoginAnswer {
  token: string
  phone?: string
}

/** Rights that only some members of a team have, by the service's names. */
export type Right =
  | 'letsRooms'
  | 'mends'
  | 'handlesBills'
  | 'seesMoney'
  | 'keepsBase'
  | 'keepsOwners'
  | 'keepsPayees'
  | 'seesPapers'
  | 'locksContracts'
  | 'keepsWords'
  | 'keepsStaff'
  | 'keepsDepartments'
  | 'givesRights'

/** The person who is signed in. */
export interface CurrentUser {
  userId: string
  phone: string
  userType: number
  enterpriseId: string
  enterpriseEmpId: string
  /** not empty: holds the team's administrator login */
  enterpriseLoginId: string
  rights?: Right[]
}

/** The signed-in user's employee card in the current team. */
export interface EnterpriseEmpTips {
  name: string
  tips: string
  headPic: string
  mobile: string
  fkEnterpriseId: string
  fkEnterpriseName: string
  fkPersonId: string
  joinDays: string
  adminTag: number
  enterpriseCreate: number
}

/** The signed-in user's link to a team; empty `fkEnterpriseId` if they belong to none. */
export interface TeamRelation {
  fkEnterpriseId: string
  fkEnterpriseName: string
  fkEnterpriseEmpId: string
  topImg: string
  /** 1: the user founded the team, which is dissolved when they leave */
  isCreate: number
  /** 0: the user still has their initial password */
  pwdInit: number
  applyStatus: number
}

/** An entry of the menu; roles decide who has it. */
export interface EnterpriseFunction {
  id: string
  typeName: string
  name: string
  icon: string
  wxUrl: string
  /** opened if `wxUrl` is empty, for the current month, with `childName` or `typeName` as title */
  url?: string
  childName?: string
}

/** The menu as the service groups it. */
export interface FunctionGroup {
  typeName: string
  functionList: EnterpriseFunction[]
}

/** An account with its balance, in lists to choose the paying account from. */
export interface AccountBalance {
  id?: string
  fkAccountId: string
  fkAccountName: string
  surplusAble?: Amount | null
  neverCompared?: boolean
}
