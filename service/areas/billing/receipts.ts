import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import type { RentAgreement } from '../../../src/records/contract'
import { page } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { documentHistory } from '../../model/approvals'
import { amounts, billFilter, billOf } from '../../model/bills'
import { billWithContract } from '../../model/billRow'
import { formerLeaseCredit } from '../../model/contracts'
import { auditFields, awaitsCorrection, decisionsOn } from '../../model/decisions'
import { deskList, paymentDesk } from '../../model/desks'
import { paymentWarning, refundWarning } from '../../model/paymentNews'
import { correctPayment, settlementCredit } from '../../model/payments'
import { paymentWork, pendingGroups, pendingPayments, type PendingItem, type Rows } from '../../model/pending'
import { decides, handlesBills, seesDeals } from '../../model/people'
import { roomNames } from '../../model/rooms'
import { seenOf } from '../../model/seen'
import type { Payment } from '../../model/stored'
import { nameWithPeriod } from './duesRows'
import { isPeriodic } from './periodic'
import { billRegister, registeredPayment } from './register'

type Query = Record<string, any>

const leaseBillKind = 'RentAgreementBill'

/** Collections that can be booked, including the parts of those for several bills. */
export const bookableCollections: Rows = (w) => [
  ...pendingPayments(leaseBillKind, 'book', isPeriodic)(w),
  ...pendingGroups('book')(w).flatMap(({ payments }) => payments.map((payment) => paymentWork(w, payment))),
]

const collectionFields =
  (statusDesc: string) =>
  ({ doc, payments }: PendingItem, w: World) => {
    const bill = billOf(w, doc.id)
    return {
      ...nameWithPeriod(bill),
      payAmount: bill.real,
      billAmount: amounts(w, bill).paid,
      statusDesc,
      createBy: payments[0]!.createName,
    }
  }
export const bookingDesk = {
  ...paymentDesk(leaseBillKind, 'book', { fits: isPeriodic }),
  list: deskList(bookableCollections, collectionFields('待收款')),
}
const reviewDesk = paymentDesk(leaseBillKind, 'review', { fits: isPeriodic, more: collectionFields('待审核') })

serveTo(decides, leaseBaseApi, {
  getPageList: when({ status: 0 }, bookingDesk.list),
  // only bookings have a `cashDate`; if a payment is booked twice, the second request must not count as its review
  receiveRentFlowNew: (body, w) => ('cashDate' in body ? bookingDesk : reviewDesk).decide(body, w),
})

/** A warning about the settlement that a payment uses as credit: its money may have left. */
const deductionWarning = (w: World, { deductionBillId }: Partial<Payment>) =>
  deductionBillId ? refundWarning(w, billOf(w, deductionBillId)) : ''

serveTo(seesDeals, leaseBaseApi, {
  getDetailRentAgreementBill({ reqId }, w) {
    const bill = billOf(w, w.need(leaseBillKind, reqId).id)
    const credit = formerLeaseCredit(w, w.need('RentAgreement', bill.masterId))
    return {
      ...billWithContract(w, 'lease', bill),
      seen: seenOf(w, bill.doc.id),
      accountNews: paymentWarning(w, bill),
      ...credit,
      deductionNews: deductionWarning(w, credit),
      payList: billRegister(w, reqId),
      auditItemList: documentHistory(w, bill.doc),
    }
  },
})

/**
 * The credit of an amount for a corrected collection: the same settlement as before, unless that is gone or has too
 * little left.
 */
function correctionCredit(w: World, { deductionBillId, masterId }: Payment, amount: number) {
  const isLeft = w.get(leaseBillKind, deductionBillId) && settlementCredit(w, deductionBillId, 1) >= amount
  return isLeft ? { deductionBillId } : formerLeaseCredit(w, w.need('RentAgreement', masterId))
}

serveTo(handlesBills, leaseBaseApi, {
  editRentAgreementBillPay({ billId, payDate, planAmount, commission, deductionAmount, img, memo }, w) {
    const before = w.need('Payment', billId)
    // a smaller deduction may use what is left, and a larger one is not a reason to use another settlement
    const { deductionBillId } = correctionCredit(w, before, Math.min(deductionAmount, before.deductionAmount))
    correctPayment(w, billId, {
      payDate,
      planAmount,
      commission,
      deductionAmount,
      deductionBillId,
      picPaths: img,
      memo,
    })
  },
})
serveTo(decides, leaseBaseApi, { getPageList: when({ status: 1 }, reviewDesk.list) })

/** Warnings about the credit of a collection that is corrected, also about what is left of it for a smaller deduction. */
function correctionWarnings(w: World, payment: Payment) {
  const news = [payment.deductionAmount, 0].map((amount) => deductionWarning(w, correctionCredit(w, payment, amount)))
  return [...new Set(news)].filter(Boolean).join('。')
}

/** A collection with its tenant and the latest decision on it. */
function collectionDetail(w: World, payment: Payment) {
  const lease = w.need('RentAgreement', payment.masterId) as Doc & RentAgreement
  const bill = billOf(w, payment.billId)
  return {
    ...registeredPayment(w, payment),
    ...nameWithPeriod(bill),
    deductionNews: payment.deductionBillId ? correctionWarnings(w, payment) : '',
    seen: seenOf(w, payment.id),
    fkAgreementBillId: payment.billId,
    fkTenantName: bill.person.name,
    houseNames: roomNames(w, lease.housingFormList),
    fkCompanyId: lease.fkCompanyId,
    fkAccountName: w.get('RentAccount', payment.fkAccountId)?.name,
    ...auditFields('dept', payment, decisionsOn(w, 'paymentId', payment.id).at(-1)),
  }
}

/** Those that wait to be corrected. */
function returnedCollections(query: Query, w: World) {
  const wanted = billFilter(w, query)
  const found = w.by('Payment', 'stage', 'returned').filter((payment) => {
    const bill = !payment.sheetId && billOf(w, payment.billId)
    return bill && bill.kind === leaseBillKind && isPeriodic(bill) && wanted(bill) && awaitsCorrection(w, payment)
  })
  return page(found.toReversed(), query, (payment) => collectionDetail(w, payment))
}

serveTo(handlesBills, leaseApi, {
  listAccountRentPay: when({ queryType: 71 }, returnedCollections),
})
serveTo(seesDeals, leaseApi, {
  getDetailRentAgreementBillPay: ({ reqId }, w) => collectionDetail(w, w.need('Payment', reqId)),
})
