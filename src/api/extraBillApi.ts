import { endpoints } from './endpoints'

/** Level-based audit and payment of bills outside contracts and of decoration bills. */
export const extraBillApi = endpoints({
  getPageListRentOtherBill: '/api/lease/base/getPageListRentOtherBill',
  auditBillOtherNew: '/api/lease/base/auditBillOtherNew',
  getPageListRentOtherBillPay: '/api/lease/base/getPageListRentOtherBillPay',
  payBillOtherNew: '/api/lease/base/payBillOtherNew',
  getPageListRentNovationBill: '/api/lease/base/getPageListRentNovationBill',
  auditBillNovationNew: '/api/lease/base/auditBillNovationNew',
  getPageListRentNovationBillPay: '/api/lease/base/getPageListRentNovationBillPay',
  payBillNovationNew: '/api/lease/base/payBillNovationNew',
})
