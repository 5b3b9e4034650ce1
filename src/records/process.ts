/** An approval process of the team, or one version of it. */
export interface RentProcess {
  /** id of the process, or in its history of the version */
  id: string
  fkProcessId?: string
  name: string
  memo?: string
  isConfig?: string
  /** 1: in force */
  status: number | string
  totalLevel?: number
  /** the version with its levels */
  fkProcessBillId?: string
  ddEnterpriseId?: string
  ddEnterpriseName?: string
  createTime?: string
}

/** One level of a process, with its approver and the people to notify. */
export interface RentProcessObj {
  levelNum?: number
  levelName: string
  fkProcessId?: string
  objId?: string
  objName?: string
  objccId?: string[]
  objccName?: string[]
  objccNameShow?: string
  /** 1: this level books the money */
  flowFlag?: number
  isFlag?: boolean
  ddEnterpriseId?: string
  ddEnterpriseName?: string
}

/** Whether one level of this process books money, as in those for payments. */
export const booksMoney = (processId: unknown) => ['108', '109'].includes(String(processId))
