/** The id of the built-in role with all functions of its team. */
export const fullRoleId = '1619294126525792260'

/** A role, which gives its members functions of the menu. */
export interface Role {
  id: string
  revision?: string
  name: string
  memo?: string
  /** 0: deleted */
  status: number
  /** The opposite of its name. 1: the team's own, which can be deleted; 0: can only be changed; absent: built in */
  builtIn?: number
  personList: { fkEmpName: string }[]
  functionList: RoleFunctions[]
}

/** One group of the menu, with the functions that a role has and those that it lacks. */
export interface RoleFunctions {
  typeName: string
  dataList: { fkFunctionName: string; pitchTag: number }[]
}

/** One group of the functions that roles can be given. */
export interface FunctionOptions {
  name: string
  list: { fkFunctionId: string; fkFunctionName: string }[]
}
