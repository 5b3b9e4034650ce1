/** A company of the team in the contact book. */
export interface ContactCompany {
  fkCompanyName: string
  departmentList: ContactDepartment[]
  empList: ContactPerson[]
}
export interface ContactDepartment {
  id: string
  name: string
  /** people in it */
  number: number
  fkEnterpriseId?: string
}
/** A department as it is listed and edited. */
export interface RentDepartment extends ContactDepartment {
  /** its company */
  companyId: string
  fkCompanyName: string
  memo: string
  /** 0: no longer in use */
  status: number
  statusDesc: string
}
export interface ContactPerson {
  id: string
  revision?: string
  name: string
  mobile: string
  /** 1 marks a shareholder */
  departmentId: string | number | null
  departmentName: string
  roleNames: string
  /** 1: an administrator of the team */
  adminTag?: number
  /** a shareholder's own record */
  fkPeopleId?: string
}
