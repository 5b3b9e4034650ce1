/*
 * Connects the endpoints for decoration bills and their payments to handlers. Most of these come
 * from one declareRequests call, whose desks supply both the lists and the decisions, so what is
 * listed and what is decided stay in step. Only the assignment of payments to rooms and the cost
 * totals are worked out here. Each serveTo call puts its group of endpoints under one condition
 * imported from the people model.
 */
import { appApi } from '../../../src/api/appApi'
import { extraBillApi } from '../../../src/api/extraBillApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { taskTypes } from '../../../src/records/work'
import { serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { processes } from '../../model/approvals'
import { decorationCosts } from '../../model/decorationCosts'
import { byCode, deskList, twoStepDesk } from '../../model/desks'
import { billTotals } from '../../model/dividedBills'
import { rowOf } from '../../model/menu'
import { paymentWork, type Rows } from '../../model/pending'
import { decides, handlesBills, seesDeals } from '../../model/people'
import { declareRequests } from '../../model/requests'
import { menu } from './menu'

const decorationKind = 'RentNovationBill'
const decorationBills = declareRequests(decorationKind, {
  process: () => processes.decoration,
  places: {
    audits: rowOf(menu, '装修批量审核'),
    approvals: rowOf(menu, '装修支付审核'),
    bookings: rowOf(menu, '装修流水付款'),
    reviews: rowOf(menu, '装修流水复核'),
  },
  task: taskTypes.decoration,
  page: ({ id }) => `/pagesB/decoration/base/detail?id=${id}`,
  flow: { name: '装修流水', page: ({ id }) => `/pagesB/batch/decoration/detail?id=${id}&optState=2` },
  codes: { bill: 6, flow: 3 },
})
const { audits, approvals, bookings, reviews } = decorationBills
/**
 * Joins the approval and the booking of payments into one list and one decision, for the endpoints
 * of extraBillApi.
 */
const twoStepPayments = twoStepDesk(approvals, bookings)

/** Payments without a room, until somebody assigns them to some. */
const roomlessFlows: Rows = (w) =>
  w
    .by(decorationKind, 'fkHousingId', '')
    .flatMap(({ id }) => w.by('Payment', 'billId', id))
    .filter(({ cashDate, rooms }) => cashDate && !rooms)
    .map((payment) => paymentWork(w, payment))

serveTo(handlesBills, leaseBaseApi, {
  addRentNovationBill: decorationBills.add,
  editRentNovationBill: decorationBills.edit,
  deleteRentNovationBill: decorationBills.remove,
  getObjLastRentNovationBill: decorationBills.lastAccount,
  splitRentNovationFlow({ id, fkHousingIds = [] }, w) {
    if (!fkHousingIds.length) refuse('请至少选择一个房源')
    // An assigned payment has rooms and so drops out of roomlessFlows, which is why a second
    // attempt ends here.
    if (!roomlessFlows(w).some(({ payments }) => payments[0]!.id === String(id))) refuse('该流水已分解，请刷新查看')
    // All rooms are resolved before anything is stored, so one unknown room leaves the payment
    // unassigned.
    const rooms = (fkHousingIds as string[]).map((room) => w.need('RentHousing', room, '房源不存在或已删除').id)
    // Only the room ids are stored; the amount is not divided here.
    w.put('Payment', id, { rooms })
  },
})
serveTo(seesDeals, leaseBaseApi, {
  getDetailRentNovationBill: decorationBills.detail,
  getPageListRentNovationBill: byCode('queryType', {
    10: decorationBills.list, // 记装修
    20: audits.list, // 装修批量审核
    600: audits.list, // 装修账单审核
  }),
  getDetailRentNovationFlow: decorationBills.flow,
  getPageListRentNovationFlow: byCode('queryType', {
    20: bookings.list, // 装修流水付款
    21: reviews.list, // 装修流水复核
    30: deskList(roomlessFlows), // 无房流水分解
  }),
})
serveTo(decides, leaseBaseApi, {
  auditRentNovationBill: audits.decide,
  payRentNovationFlow: bookings.decide,
  reviewRentNovationFlow: reviews.decide,
})
// These endpoints share their desks with the ones above, so a bill audited through either leaves
// the same queue.
serveTo(decides, extraBillApi, {
  auditBillNovationNew: audits.decide,
  getPageListRentNovationBillPay: twoStepPayments.list,
  payBillNovationNew: twoStepPayments.decide,
})
serveTo(seesDeals, appApi, {
  /** The costs of one company or all, whatever the list is filtered by. */
  costStatistics({ fkCompanyId }, w) {
    const { paid, unpaid } = billTotals(decorationCosts(w, { fkCompanyId }))
    return { staticAmountVal: unpaid, financeAmount: paid }
  },
})
