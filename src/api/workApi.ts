import { endpoints } from './endpoints'

/** The work panel: to-do kinds, tasks and grouped audit queues. */
export const workApi = endpoints({
  getDealListShowFunItem: '/api/lease/work/getDealListShowFunItem',
  getListShowFunByTask: '/api/lease/work/getListShowFunByTask',
  getListShowGroupByBillAudit: '/api/lease/work/getListShowGroupByBillAudit',
  getListShowDetailByBillAudit: '/api/lease/work/getListShowDetailByBillAudit',
  getListShowGroupByFlowInOut: '/api/lease/work/getListShowGroupByFlowInOut',
  getListShowDetailByFlowInOut: '/api/lease/work/getListShowDetailByFlowInOut',
  getListShowGroupByFlowReview: '/api/lease/work/getListShowGroupByFlowReview',
  getListShowDetailByFlowReview: '/api/lease/work/getListShowDetailByFlowReview',
  getPageListStaticAuditBill: '/api/lease/work/getPageListStaticAuditBill',
  getPageListStaticAuditFlowDept: '/api/lease/work/getPageListStaticAuditFlowDept',
  getPageListStaticAuditFlowLeader: '/api/lease/work/getPageListStaticAuditFlowLeader',
})
