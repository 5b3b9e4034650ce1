import type { Amount } from '../utils/money'

/** The answer to a login. */
export interface LoginAnswer {
  token: string
  phone?: string
}

/** What only some of a team may do, by the service's names for them. */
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

/** Their employee card in the current team. */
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

/** Their link to a team; without `fkEnterpriseId` they belong to none. */
export interface TeamRelation {
  fkEnterpriseId: string
  fkEnterpriseName: string
  fkEnterpriseEmpId: string
  topImg: string
  /** 1: made the team, so that leaving it dissolves it */
  isCreate: number
  /** 0: still has the first password */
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
  /** opened where there is no `wxUrl`, for the current month and under `childName` or `typeName` */
  url?: string
  childName?: string
}

/** The menu as the service groups it. */
export interface FunctionGroup {
  typeName: string
  functionList: EnterpriseFunction[]
}

/** What an account has left, where one is chosen to pay from. */
export interface AccountBalance {
  id?: string
  fkAccountId: string
  fkAccountName: string
  surplusAble?: Amount | null
  neverCompared?: boolean
}
