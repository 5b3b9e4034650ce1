import { endpoints } from './endpoints'

/** Login, registration, passwords and company users. */
export const loginApi = endpoints({
  appLogin: '/app/user/login',
  appTestLogin: '/app/user/returnPhoneToken',
  appRegister: '/app/user/register',
  getCode: '/app/user/getCode',
  resetPwd: '/app/user/resetPwd',
  editPwd: '/app/user/editPwd',
  empAuthLogin: '/api/login/mobile',
  adminLogin: '/api/login/androidLoginAdmin',
  androidLogin: '/api/login/androidLogin',
  empLogin: '/api/login/androidLoginEmp',
  login: '/api/login/enterprise',
  register: '/api/login/register',
  signOut: '/api/login/out',
  getCompanyUserListNew: '/app/enterprise/getCompanyUserListNew',
  getCompanyUserList: '/app/enterprise/getCompanyUserList',
  userListAdd: '/app/enterprise/enterpriseAddUser',
  companyListAll: '/app/enterprise/companyList',
  deleteUserInfo: '/app/enterprise/deleteUserInfo',
  joinEnterprise: '/app/enterprise/joinEnterpriseBase',
  modifyUserInfo: '/app/enterprise/modifyUserInfo',
  userList: '/app/enterprise/list',
})
