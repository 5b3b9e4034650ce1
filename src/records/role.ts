/** The id of the role that has every function of its team; it comes with the service, as it is. */
export const everything = '1619294126525792260'

/** Opens functions of the menu to the people who have it. */
export interface Role {
  id: string
  name: string
  memo?: string
  /** 0: deleted */
  status: number
  /** 1: the team's own, which can be deleted; 0: only changed; absent: neither */
  builtIn?: number
  personList: { fkEmpName: string }[]
  functionList: RoleFunctions[]
}

/** One group of the menu, with what a role opens of it and what not. */
export interface RoleFunctions {
  typeName: string
  dataList: { fkFunctionName: string; pitchTag: number }[]
}

/** One group of the functions that roles can be given. */
export interface FunctionOptions {
  name: string
  list: { fkFunctionId: string; fkFunctionName: string }[]
}
