/** A member of a team, as administrators see them. */
export interface EnterpriseEmp {
  id: string
  /** the id that contracts, leases and tasks refer to */
  fkEnterpriseEmpId: string
  name: string
  mobile: string
  /** 0 for members who have left */
  status?: number | string
  /** staff number */
  code?: string
  /** their own motto */
  tips?: string
  /** 0 female, 1 male, 2 unknown */
  sex?: number
  sexDesc?: string
  ageDesc?: string
  nation?: string
  education?: string
  birth?: string
  /** number of their identity card */
  sysCode?: string
  /** 1 regular or management, 2 sales, else other */
  empTag?: number
  email?: string
  fkEnterpriseId?: string
  fkEnterpriseName?: string
  fkCompanyId?: string
  fkCompanyName?: string
  departmentId?: string
  departmentName?: string
  roleIds?: string[]
  roleNames?: string
  joinDate?: string
  /** bank, branch and number of the account for wages */
  accountName?: string
  accountMemo?: string
  accountNo?: string
  idnoPic?: string[]
  educationPic?: string[]
  otherPic?: string[]
  accountPic?: string[]
  joinInfoPic?: string[]
  realInfoPic?: string[]
  userInfoPic?: string[]
}

/** The documents of an employee: each field holds the paths of its pictures. */
export const employeePictures = {
  idnoPic: '身份证正反面',
  educationPic: '学历证书',
  otherPic: '其他证书',
  accountPic: '银行卡图片',
  joinInfoPic: '入职信息表',
  realInfoPic: '转正申请表',
  userInfoPic: '劳动合同',
} as const
export type PictureField = keyof typeof employeePictures

/** names of `empTag` in lists; all others are 其他 */
export const staffTypeNames: Record<number, string> = { 1: '管理类', 2: '销售类' }

export const sexes = ['女', '男', '未知'] as const

/** A member's login to the team. */
export interface EmployeeAccount {
  id: string
  revision?: string
  name: string
  mobile: string
  loginCode: string
  status: string
  statusDesc: string
}
