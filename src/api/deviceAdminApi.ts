import { endpoints } from './endpoints'

/** Device administrators. */
export const deviceAdminApi = endpoints({
  deviceAdminList: '/api/newfunction/deviceAdminList',
  deviceAdminAdd: '/api/newfunction/deviceAdminAdd',
  deviceAdminEdit: '/api/newfunction/deviceAdminEdit',
  deviceAdminAddSuffix: '/api/newfunction/deviceAdminAddSuffix',
  deviceAdminDel: '/api/newfunction/deviceAdminDel',
})
