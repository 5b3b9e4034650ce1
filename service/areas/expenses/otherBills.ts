import { extraBillApi } from '../../../src/api/extraBillApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { otherFlowPage } from '../../../src/records/flow'
import { serve, serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { actsAsSubmitter, processes } from '../../model/approvals'
import { hidesPerson } from '../../model/bills'
import { byCode, paymentDesk, twoStepDesk } from '../../model/desks'
import { billTotals, dividedBills } from '../../model/dividedBills'
import { linkTo } from '../../model/link'
import { rowOf } from '../../model/menu'
import { recallDocument } from '../../model/payments'
import { decides, handlesBills, keepsLoans, letsRooms, may, seesDeals } from '../../model/people'
import { declareRequests } from '../../model/requests'
import { menu } from './menu'

const otherBillKind = 'RentOtherBill'
const otherBills = declareRequests(otherBillKind, {
  process: ({ type }) => (type === 1 ? processes.otherIncome : processes.payment),
  places: {
    audits: rowOf(menu, '其他账单审核'),
    approvals: { income: rowOf(menu, '收款登记审核'), expense: rowOf(menu, '付款登记审核') },
    bookings: { income: rowOf(menu, '其他流水收款'), expense: rowOf(menu, '其他流水付款') },
    reviews: rowOf(menu, '其他流水复核'),
  },
  page: ({ id, type }) =>
    type === 1 ? `/pagesC/noHouseBill/receive/detail?id=${id}` : `/pagesC/noHouseBill/pay/detail?id=${id}`,
  correction: () => '&auditStatus=2',
  flow: { name: '其他流水', page: ({ id, type }) => linkTo(...otherFlowPage(id, type === 1)) },
  codes: { bill: 2, flow: 2 },
})
const { audits, approvals, bookings, reviews } = otherBills

const collectionDesk = paymentDesk(otherBillKind, 'book', { fits: ({ direction }) => direction === 1 })
const payDesk = paymentDesk(otherBillKind, 'book', { fits: ({ direction }) => direction === 2 })
const twoStepPayments = twoStepDesk(approvals, bookings)

/** Refuses users who neither handle bills nor submitted this one, such as a claim or a dividend. */
function checkSubmitter(w: World, id: unknown) {
  const bill = w.get(otherBillKind, id)
  if (!handlesBills(w) && !(bill && actsAsSubmitter(w, bill))) refuse('您没有操作权限')
}

serveTo(handlesBills, leaseBaseApi, {
  addRentOtherBillNew: otherBills.add,
  getObjLastRentOtherBill: otherBills.lastAccount,
})
serve(leaseBaseApi, {
  editRentOtherBill(form, w) {
    checkSubmitter(w, form.id)
    otherBills.edit(form, w)
  },
  deleteRentOtherBill(body, w) {
    checkSubmitter(w, body.reqId)
    otherBills.remove(body, w)
  },
  /** Also for its submitter and the member whose claim it is, since messages lead them here, and for shareholders. */
  getDetailRentOtherBill(body, w) {
    const bill = w.need(otherBillKind, body.reqId)
    const isTheirs = (bill.claimedAt || bill.dividendId) && bill.objPersonId === w.member?.id
    if (!isTheirs && !actsAsSubmitter(w, bill) && !seesDeals(w)) refuse('您没有操作权限')
    return otherBills.detail(body, w)
  },
})
serveTo(seesDeals, leaseBaseApi, {
  getPageListRentOtherBill: byCode('queryType', {
    10: otherBills.list, // 其他收支, 其他收入, 付款申请
    20: audits.list, // 其他账单审核
    600: audits.list, // 其他收入审核, 付款申请审核
  }),
  /** the open and the paid total of payment requests */
  getPageListRentOtherFee(_, w) {
    const { paid, unpaid } = billTotals(
      dividedBills(w, { inOutType: 2 }, [otherBillKind]).filter(({ bill }) => !hidesPerson(bill)),
    )
    return { treatFee: unpaid, ceaseFee: paid }
  },
  getDetailRentOtherFlow: otherBills.flow,
  getPageListRentOtherFlow: byCode('queryType', {
    20: payDesk.list, // 其他流水付款
    30: collectionDesk.list, // 其他流水收款
    21: reviews.list, // 其他流水复核
  }),
})
serveTo(decides, leaseBaseApi, {
  auditRentOtherBill: audits.decide,
  payRentOtherFlow: payDesk.decide,
  receiveRentOtherFlow: collectionDesk.decide,
  reviewRentOtherFlow: reviews.decide,
})
serveTo(handlesBills, newfunctionApi, { getaccountByotherBill: otherBills.lastAccount })
serve(newfunctionApi, {
  /** Also withdraws settlements, wages and room applications, for those who submitted them. */
  otherBillCancel({ reqId }, w) {
    // members who have lost their functions may withdraw their own requests, such as claims, but no wage sheet
    if (!letsRooms(w) && !keepsLoans(w) && !may(w, '发工资')) checkSubmitter(w, reqId)
    recallDocument(w, reqId)
  },
})
serveTo(decides, extraBillApi, {
  auditBillOtherNew: audits.decide,
  getPageListRentOtherBillPay: twoStepPayments.list,
  payBillOtherNew: twoStepPayments.decide,
})
