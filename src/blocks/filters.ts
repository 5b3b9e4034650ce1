import { allCompaniesQuery } from '@/components/selectCompany/company'
import { shortName } from '@/records/room'
import type { GivenValues } from '@/shell/given'

/** A filter of a list or report by a record from a selection page. The query has its id and name. */
export interface Filter {
  /** the query keys for both */
  id: string
  name: string
  /** the values of a cleared filter */
  none: { id: string | null; name: string }
  /** the selection page, its query, and the name under which it gives the choice */
  page: string
  asks?: object | ((query: Record<string, any>) => object)
  result: keyof GivenValues
  /** label of the chosen record, by default its name */
  label?(chosen: Record<string, any>): string
  /** field with the value for the query, by default `id` */
  value?: string
  /** can be changed, but not cleared */
  fixed?: boolean
}

export const byCompany: Filter = {
  id: 'fkCompanyId',
  name: 'fkCompanyName',
  none: { id: '', name: '请选择所属公司' },
  page: '/pagesB/select/selectSonCompany',
  asks: allCompaniesQuery,
  result: 'selectCompanyResult',
}
export const byBuilding: Filter = {
  id: 'fkBuildingId',
  name: 'fkBuildingName',
  none: { id: '', name: '所属楼盘' },
  page: '/pagesB/rentHouse/selectBuild',
  result: 'selectResultBuild',
}
export const byProject: Filter = {
  id: 'fkProjectId',
  name: 'fkProjectName',
  none: { id: null, name: '所属项目' },
  page: '/pagesB/select/selectProject',
  asks: { state: 1 },
  result: 'selectProjectResult',
}
export const byRoom: Filter = {
  id: 'fkHousingId',
  name: 'fkHousingName',
  none: { id: '', name: '选择房源' },
  page: '/pagesB/select/selectHouseSingle',
  asks: { optionUseFlag: 6 },
  result: 'selectHouseResult',
  label: shortName,
}
export const byPerson: Filter = {
  id: 'fkPersonId',
  name: 'fkPersonName',
  none: { id: null, name: '请选择人员' },
  page: '/pagesC/select/selectInnerEmp',
  asks: { title: '选择人员', left: 1 },
  result: 'selectInnerEmpResult',
}
export const byCounterpart: Filter = {
  id: 'objPersonId',
  name: 'objPersonName',
  none: { id: '', name: '借款对象' },
  page: '/pagesC/select/selectBorrowEmp',
  asks: { title: '选择对象', type: 4 },
  result: 'selectBorrowEmpResult',
  label: ({ objPersonName }) => objPersonName,
  value: 'objPersonId',
}
