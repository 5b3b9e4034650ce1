/** An approval process of the team, or one version of it. */
export interface RentProcess {
  /** in the list of processes the process, in its history the version */
  id: string
  fkProcessId?: string
  name: string
  memo?: string
  isConfig?: string
  /** 1: in force */
  status: number | string
  totalLevel?: number
  /** the version whose levels it has */
  fkProcessBillId?: string
  ddEnterpriseId?: string
  ddEnterpriseName?: string
  createTime?: string
}

/** One level of a process: who decides, and who is told. */
export interface RentProcessObj {
  levelNum?: number
  levelName: string
  fkProcessId?: string
  objId?: string
  objName?: string
  objccId?: string[]
  objccName?: string[]
  objccNameShow?: string
  /** 1: here the money is booked */
  flowFlag?: number
  isFlag?: boolean
  ddEnterpriseId?: string
  ddEnterpriseName?: string
}

/** In the processes of payments one level books the money. */
export const books = (processId: unknown) => ['108', '109'].includes(String(processId))
