import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { totalRoomSize } from '../../../src/records/contract'
import { minus } from '../../../src/utils/money'
import { show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { timeline } from '../../model/approvals'
import { billWithContract } from '../../model/billRow'
import { billOf, livePayments, paymentOn, withCurrentName, type Bill } from '../../model/bills'
import { settlementOf } from '../../model/contractBills'
import { waiveBill } from '../../model/contracts'
import { auditFields } from '../../model/decisions'
import { approvalStates } from '../../model/documents'
import { paymentShown, maskedAccount } from '../../model/payee'
import { handlesBills, seesDeals } from '../../model/people'
import { isDrafted } from '../../model/sheets'
import type { Payment } from '../../model/stored'
import { subjectOf } from '../../model/subjects'

/** The step for which a payment waits. */
function stepName(w: World, payment: Payment) {
  if (payment.stage === 'book') return '待付款'
  if (isDrafted(w, payment)) return '汇总草稿'
  const isAgreed = payment.stage === 'held' && w.get('RentCollect', payment.sheetId)?.status === approvalStates.agreed
  return isAgreed ? '待发起支付' : '审核中'
}

/** A payment to an owner, paid or under way. */
const paymentPart = (w: World) => (payment: Payment) => ({
  payDate: payment.cashDate || payment.createTime.slice(0, 10),
  payStatus: payment.closes ? 2 : 1,
  underWay: payment.cashDate ? '' : stepName(w, payment),
  payAmount: payment.payAmount ?? payment.planAmount,
  img: payment.picPaths,
  memo: payment.memo,
})

/** The parts of a bill that the contract's settlement pays or has paid. */
function partsBySettlement(w: World, { masterId, settled }: Bill) {
  const settlement = settled && settlementOf(w, 'owner', masterId)
  if (!settlement) return []
  const row = { payDate: settlement.coveredOn, payStatus: 1, memo: '结算账单' }
  return [
    { ...row, underWay: '', payAmount: settled.paid },
    { ...row, underWay: settled.agreed ? '待付款' : '审核中', payAmount: minus(settled.amount, settled.paid) },
  ].filter(({ payAmount }) => payAmount)
}

/**
 * The decisions of both levels on the sheet of a payment, since it was last submitted. An agreement doesn't replace an
 * opinion on the payment.
 */
function sheetDecisions(w: World, payment: Payment) {
  const course = w.by('Decision', 'docId', payment.sheetId)
  const [first, second] = course.slice(course.findLastIndex(({ status }) => status === 1) + 1)
  const fields = (level: 'dept' | 'leader', decision?: Doc) =>
    (decision?.status !== 3 || !payment[`${level}AuditTime`]) && auditFields(level, payment, decision)
  return { ...fields('dept', first), ...fields('leader', second) }
}

serveTo(seesDeals, leaseBaseApi, {
  /**
   * An owner's bill, with the payee and account of the payment `payId` if that is given. The bill is also its only
   * payable item, so both have the same id.
   */
  getDetailRentContractBill({ reqId, payId }, w) {
    const doc = w.need('RentContractBill', reqId)
    const { housingFormList } = w.need('RentContract', doc.contractId)
    const bill = billOf(w, doc.id)
    const payments = livePayments(w, doc.id)
    const paid = payments.find(({ id }) => id === String(payId))
    const { accountName, bankName, bankNo } = maskedAccount(w, bill, paid ?? paymentShown(w, bill))
    return {
      ...billWithContract(w, 'owner', bill),
      ...(paid?.person && { fkTenantNameAgreement: withCurrentName(w, paid.person).name }),
      houseSize: totalRoomSize(housingFormList),
      fkFeeItemName: subjectOf(w, bill.feeItemId)?.name ?? '结算',
      fkOwnerAccountName: accountName,
      fkOwnerBankName: bankName,
      fkOwnerBankNo: bankNo,
      billPayId: doc.id,
      payItemList: [{ id: doc.id, partList: [...payments.map(paymentPart(w)), ...partsBySettlement(w, bill)] }],
      auditList: timeline(w, 'docId', doc.id),
    }
  },
})
serveTo(seesDeals, leaseApi, {
  getDetailRentContractBillPay({ reqId }, w) {
    const payment = paymentOn(w, ['RentContractBill'], reqId)
    // the day of the request, since `payDate` may be that of an earlier payment
    const payDate = payment.createTime.slice(0, 10)
    return { ...show('Payment', payment, w), payDate, ...sheetDecisions(w, payment) }
  },
})
serveTo(handlesBills, newfunctionApi, {
  editRentContractBill: ({ id, totalAmountSurplus }, w) => waiveBill(w, 'owner', id, totalAmountSurplus),
})
