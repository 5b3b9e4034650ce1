import { endpoints } from './endpoints'

/** A team's showcase and the operator's directory of teams. */
export const enterpriseApi = endpoints({
  listCulture: '/api/mobile/admin/getEnterpriseCultureList',
  addCulture: '/api/mobile/admin/addEnterpriseCulture',
  updateCulture: '/api/mobile/admin/updateEnterpriseCulture',
  deleteCulture: '/api/mobile/admin/deleteEnterpriseCulture',
  listPicture: '/api/mobile/admin/getEnterprisePicsList',
  addPicture: '/api/mobile/admin/addEnterprisePics',
  updatePicture: '/api/mobile/admin/updateEnterprisePics',
  deletePicture: '/api/mobile/admin/deleteEnterprisePics',
  listProduct: '/api/mobile/admin/getEnterpriseProductList',
  addProduct: '/api/mobile/admin/addEnterpriseProduct',
  updateProduct: '/api/mobile/admin/updateEnterpriseProduct',
  deleteProduct: '/api/mobile/admin/deleteEnterpriseProduct',
  rightOpt: '/api/mobile/getAllEnterprisePower',
  listCompanyMaintain: '/api/mobile/getAllEnterpriseList',
  updateCompanyMaintain: '/api/mobile/updateAllEnterprise',
  deleteCompanyMaintain: '/api/mobile/deleteAllEnterprise',
  listFunctionCompany: '/api/mobile/getAllFunctionList',
  addFunctionCompany: '/api/mobile/addEnterpriseFunction',
})
