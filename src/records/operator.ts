/** The operator's contact data and certificates. Pictures are stored paths, several joined by commas. */
export interface SystemInfo {
  phone?: string
  mail?: string
  address?: string
  logo?: string
  /** software copyrights */
  softNess?: string
  trademark?: string
  icp?: string
  businessLicense?: string
  serviceLicense?: string
  /** the video channel's and the official account's QR codes */
  qrVideo?: string
  qrGzh?: string
}

/** A published version of the app. */
export interface AppVersion {
  versionNo: string
  remark?: string
  /** address of the package */
  url: string
  /** 3: mandatory */
  upgradeType?: number | string
}

export interface HelpVideo {
  name: string
  url: string
  /** 1 how to use the app, 2 how to run the business */
  type: number
}

/** A user's feedback to the operator. */
export interface Feedback {
  id?: string
  feedbackContent: string
  feedbackImg?: string
}

/** An operator, who manages all teams. */
export interface DeviceAdmin {
  id: string
  adminName: string
  phone: string
}

/** A function of the menu, and whether a team has it. */
export interface GrantedFunction {
  id: string
  typeDesc: string
  name: string
  /** 1: granted */
  giveFlag: number
}

/** A team in the operator's list of all teams. */
export interface TeamOverview {
  id: string
  fullName: string
  houseCountOwner: number
  houseCount: number
  flowTotal: number
  province: string
  city: string
  area: string
  createName?: string
  phone?: string
  createTime: string
}
