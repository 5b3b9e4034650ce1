/** A subject of the books (科目), in a tree of three levels. */
export interface RentFeeItem {
  id?: string
  name?: string
  /** 1 收入, 2 支出 */
  type?: number | string
  level?: number | string
  levelName?: string
  parentId?: string
  parentName?: string
  /** only on the first level */
  logo?: string
  memo?: string
  weight?: number | string
  status?: number | string
  isUse?: number | string
  /** 1: built in, can't be changed */
  flag?: number | string
  child?: RentFeeItem[]
  moduleList?: unknown
}

const levels = ['一级', '二级', '三级']
export const levelName = ({ level }: RentFeeItem) => levels[Number(level) - 1] ?? '三级'
