/*
 * Serves the desks that book and review single payments, including the parts of groups and sheets,
 * and the detail page of one payment. The query's `code` picks a desk's list, while decisions
 * arrive at separate endpoints that use the same desk objects. Accounts are checked before
 * anything is written. When a payment is booked, extra fields such as the project or the pictures
 * are stored after the decision, so a failed decision doesn't leave them behind.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { billNames } from '../../../src/records/billPlan'
import { hasAgreed } from '../../../src/records/decision'
import { isGiven } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { timeline } from '../../model/approvals'
import { billOfPayment, paymentOn } from '../../model/bills'
import { byCode, deskList, paymentDesk, paymentRow } from '../../model/desks'
import { refuseHandled } from '../../model/documents'
import { amountForRooms } from '../../model/flows'
import { maskedAccount } from '../../model/payee'
import { decidePayments, paymentsAtStage } from '../../model/payments'
import { paymentWork, pendingPayments, pendingSheets, type Rows } from '../../model/pending'
import { decides, seesDeals } from '../../model/people'
import { roomNames } from '../../model/rooms'
import { subjectOf } from '../../model/subjects'
import { nameWithPeriod } from './duesRows'
import { isPeriodic } from './periodic'
import { bookableCollections, bookingDesk } from './receipts'

const ownerBillKind = 'RentContractBill'
/** Payments to owners that can be booked, including the single lines of sheets. */
const bookablePayments: Rows = (w) => [
  ...pendingPayments(ownerBillKind, 'book', isPeriodic)(w),
  ...pendingSheets('book')(w)
    .flatMap(({ payments }) => payments.map((payment) => paymentWork(w, payment)))
    .filter((work) => work.kind === ownerBillKind && isPeriodic(work)),
]
/**
 * Replaces only the list, to add the lines of sheets; `decide` stays the one from `paymentDesk`.
 * `list` must come after the spread, or the desk's own list would win.
 */
const payDesk = {
  ...paymentDesk(ownerBillKind, 'book', { fits: isPeriodic }),
  list: deskList(bookablePayments, nameWithPeriod),
}
const collectionDesk = { ...bookingDesk, list: deskList(bookableCollections, nameWithPeriod) }
const payReviewDesk = paymentDesk(ownerBillKind, 'review', { fits: isPeriodic, more: nameWithPeriod })

/** A payment on a contract's bill, divided over the rooms of the contract. */
function flowDetail(w: World, id: unknown) {
  const payment = paymentOn(w, ['RentAgreementBill', ownerBillKind], id)
  const bill = billOfPayment(w, payment)
  const { doc, direction, rooms, feeItemId } = bill
  const { accountName, bankName, bankNo } = maskedAccount(w, bill, payment)
  // The item shows the planned amount of the payment, while the rooms below divide its
  // `payAmount`.
  const item = { payDate: payment.payDate, payAmount: payment.planAmount, commission: payment.commission }
  return {
    ...paymentRow(w, id),
    typeDesc: billNames[doc.type as keyof typeof billNames],
    objPersonAccountName: accountName,
    objPersonBankName: bankName,
    objPersonBankNo: bankNo,
    flowHousingList: rooms.map((room) => {
      // The callback matches one room, so each call returns that room's part of the amount.
      const amount = amountForRooms(payment.payAmount, rooms, (one) => one === room)
      const fkFeeItemName = subjectOf(w, feeItemId)?.name ?? '结算'
      return {
        fkHousingName: roomNames(w, [room]),
        amount,
        flowHousingItemFormList: [{ fkFeeItemId: feeItemId, fkFeeItemName, amount }],
      }
    }),
    billType: 1,
    agreementBillAuditList: timeline(w, 'paymentId', payment.id),
    fromType: direction,
    [direction === 1 ? 'agreementBillPayItem' : 'contractBillPayItem']: {
      ...item,
      img: payment.picPaths,
      memo: payment.memo,
    },
  }
}

/** Refuses an account of another company, since users who choose the company last would overlook it. */
function checkAccount(w: World, { fkCompanyId, fkAccountId }: Record<string, unknown>) {
  // Compares only when the account is found and a company was sent: an account of company 1 sent
  // with company 2 is refused, and one sent without a company passes. `String` lets a company id
  // sent as a number match the stored text.
  const account = w.get('RentAccount', fkAccountId)
  if (account && isGiven(fkCompanyId) && account.fkCompanyId !== String(fkCompanyId)) refuse('请选择所属公司的账户')
}

serveTo(decides, leaseBaseApi, {
  getPageListFlow: byCode('code', {
    913: payDesk.list, // 系统流水付款
    914: collectionDesk.list, // 系统流水收款
    920: payReviewDesk.list, // 系统流水复核
    '': collectionDesk.list, // batchPayment without a code
  }),
  payRentFlow: payDesk.decide,
  // Decides on collections and stores the chosen project on them if they were agreed. The account
  // is checked first, so that a wrong one leaves all the payments untouched, and a refusal skips
  // both the check and the project.
  receiveRentFlow(body, w) {
    const agreed = hasAgreed({ status: body.status })
    if (agreed) checkAccount(w, body)
    collectionDesk.decide(body, w)
    if (agreed && isGiven(body.fkProjectId))
      for (const id of body.ids) w.put('Payment', id, { fkProjectId: body.fkProjectId })
  },
  updateRentFlowStatus: payReviewDesk.decide,
  /** Stores the chosen account as a draft, or books the payment. */
  updateRentFlowAccount({ id, fkCompanyId, fkAccountId, picPaths, status }, w) {
    checkAccount(w, { fkCompanyId, fkAccountId })
    // The draft branch below writes to the payment without going through `decidePayments`, so a
    // payment that has left the booking stage must be stopped here.
    if (!paymentsAtStage(w, 'book', id).length) refuseHandled(w, [id])
    // Status 1 stores the account and pictures and leaves the payment at its stage. Any other
    // status, even a missing one, books it with today as the cash date.
    if (Number(status) === 1) w.put('Payment', id, { fkAccountId, picPaths })
    else
      for (const payment of decidePayments(w, 'book', [id], { agree: true, cashDate: w.today, fkAccountId }))
        // the form begins with the stored pictures, and may have removed some
        w.put('Payment', payment.id, { picPaths })
  },
})
serveTo(seesDeals, leaseApi, { detailFlow: ({ reqId }, w) => flowDetail(w, reqId) })
