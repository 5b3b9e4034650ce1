import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import type { RentAgreement } from '../../../src/records/contract'
import { page } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { course } from '../../model/approvals'
import { amounts, asked, billOf } from '../../model/bills'
import { namedBill } from '../../model/billRow'
import { creditFor } from '../../model/contracts'
import { auditFields, awaitsCorrection, decisionsOn } from '../../model/decisions'
import { deskList, paymentDesk } from '../../model/desks'
import { accountNews, creditNews } from '../../model/paymentNews'
import { correct, creditOf } from '../../model/payments'
import { groupsOf, paymentsOf, paymentWork, type Rows, type Waiting } from '../../model/pending'
import { decides, handlesBills, seesDeals } from '../../model/people'
import { roomNames } from '../../model/rooms'
import { seenOf } from '../../model/seen'
import type { Payment } from '../../model/stored'
import { named } from './duesRows'
import { periodic } from './periodic'
import { record, register } from './register'

type Query = Record<string, any>

const kind = 'RentAgreementBill'

/** Collections that can be booked, including the parts of those for several bills. */
export const arriving: Rows = (w) => [
  ...paymentsOf(kind, 'book', periodic)(w),
  ...groupsOf('book')(w).flatMap(({ payments }) => payments.map((payment) => paymentWork(w, payment))),
]

const more =
  (statusDesc: string) =>
  ({ doc, payments }: Waiting, w: World) => {
    const bill = billOf(w, doc.id)
    return {
      ...named(bill),
      payAmount: bill.real,
      billAmount: amounts(w, bill).paid,
      statusDesc,
      createBy: payments[0]!.createName,
    }
  }
const receipts = { ...paymentDesk(kind, 'book', { fits: periodic }), list: deskList(arriving, more('待收款')) }
const reviews = paymentDesk(kind, 'review', { fits: periodic, more: more('待审核') })

serveTo(decides, leaseBaseApi, {
  getPageList: when({ status: 0 }, receipts.list),
  // only bookings have a `cashDate`; if a payment is booked twice, the second request must not count as its review
  receiveRentFlowNew: (body, w) => ('cashDate' in body ? receipts : reviews).decide(body, w),
})

/** A warning about the settlement that a payment uses as credit: its money may have left. */
const newsOfCredit = (w: World, { deductionBillId }: Partial<Payment>) =>
  deductionBillId ? creditNews(w, billOf(w, deductionBillId)) : ''

serveTo(seesDeals, leaseBaseApi, {
  getDetailRentAgreementBill({ reqId }, w) {
    const bill = billOf(w, w.need(kind, reqId).id)
    const credit = creditFor(w, w.need('RentAgreement', bill.masterId))
    return {
      ...namedBill(w, 'lease', bill),
      seen: seenOf(w, bill.doc.id),
      accountNews: accountNews(w, bill),
      ...credit,
      deductionNews: newsOfCredit(w, credit),
      payList: register(w, reqId),
      auditItemList: course(w, bill.doc),
    }
  },
})

/**
 * The credit of an amount for a corrected collection: the same settlement as before, unless that is gone or has too
 * little left.
 */
function creditNow(w: World, { deductionBillId, masterId }: Payment, amount: number) {
  const isLeft = w.get(kind, deductionBillId) && creditOf(w, deductionBillId, 1) >= amount
  return isLeft ? { deductionBillId } : creditFor(w, w.need('RentAgreement', masterId))
}

serveTo(handlesBills, leaseBaseApi, {
  editRentAgreementBillPay({ billId, payDate, planAmount, commission, deductionAmount, img, memo }, w) {
    const before = w.need('Payment', billId)
    // a smaller deduction may use what is left, and a larger one is not a reason to use another settlement
    const { deductionBillId } = creditNow(w, before, Math.min(deductionAmount, before.deductionAmount))
    correct(w, billId, { payDate, planAmount, commission, deductionAmount, deductionBillId, picPaths: img, memo })
  },
})
serveTo(decides, leaseBaseApi, { getPageList: when({ status: 1 }, reviews.list) })

/** Warnings about the credit of a collection that is corrected, also about what is left of it for a smaller deduction. */
function newsOfCredits(w: World, payment: Payment) {
  const news = [payment.deductionAmount, 0].map((amount) => newsOfCredit(w, creditNow(w, payment, amount)))
  return [...new Set(news)].filter(Boolean).join('。')
}

/** A collection with its tenant and the latest decision on it. */
function collection(w: World, payment: Payment) {
  const lease = w.need('RentAgreement', payment.masterId) as Doc & RentAgreement
  const bill = billOf(w, payment.billId)
  return {
    ...record(w, payment),
    ...named(bill),
    deductionNews: payment.deductionBillId ? newsOfCredits(w, payment) : '',
    seen: seenOf(w, payment.id),
    fkAgreementBillId: payment.billId,
    fkTenantName: bill.person.name,
    houseNames: roomNames(w, lease.housingFormList),
    fkCompanyId: lease.fkCompanyId,
    fkAccountName: w.get('RentAccount', payment.fkAccountId)?.name,
    ...auditFields('dept', payment, decisionsOn(w, 'paymentId', payment.id).at(-1)),
  }
}

/** Returned collections that wait to be corrected. */
function returned(query: Query, w: World) {
  const wanted = asked(w, query)
  const found = w.by('Payment', 'stage', 'returned').filter((payment) => {
    const bill = !payment.sheetId && billOf(w, payment.billId)
    return bill && bill.kind === kind && periodic(bill) && wanted(bill) && awaitsCorrection(w, payment)
  })
  return page(found.toReversed(), query, (payment) => collection(w, payment))
}

serveTo(handlesBills, leaseApi, {
  listAccountRentPay: when({ queryType: 71 }, returned),
})
serveTo(seesDeals, leaseApi, {
  getDetailRentAgreementBillPay: ({ reqId }, w) => collection(w, w.need('Payment', reqId)),
})
