/** Someone outside the team that it deals with. */
export interface RentPeople {
  id?: string
  /** 1 股东, 2 渠道/物业, 3 供应商, 4 装修工人, 8 其他, 9 银行 */
  type?: number | string
  name?: string
  mobile?: string
  memo?: string
  /** the team's own grouping, a word of its dictionary 8 */
  fkDictId?: string
  fkDictName?: string
  status?: 0 | 1
}

export interface PeopleGroup {
  type: number | string
  typeName?: string
  total?: number
  list?: RentPeople[]
}
