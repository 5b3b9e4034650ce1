/*
 * Serves the settlements of leases and owners' contracts: their queues, approval, booking, review
 * and correction, and the settling of a lease at its handover. A bill is first approved as a
 * document; booking then adds a payment for the open amount, which goes on to the review. A
 * refusal at booking sends the bill back, while one at the review concerns the payment. Both sides
 * run through the same functions, with `Side` choosing the kind of bill and the desk.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Side } from '../../../src/records/billPlan'
import { minus, sum, type Amount } from '../../../src/utils/money'
import { isGiven, page } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { documentHistory } from '../../model/approvals'
import { billWithContract } from '../../model/billRow'
import { amounts, billOf, type Bill } from '../../model/bills'
import { sides } from '../../model/contractBills'
import { noteDecision } from '../../model/decisionNews'
import { chosenIds, decisionOf, documentDesk, paymentDesk, workFilter } from '../../model/desks'
import { approvalStates, refuseHandled } from '../../model/documents'
import { endContract } from '../../model/endings'
import { paymentShown, maskedAccount } from '../../model/payee'
import { paymentWarning } from '../../model/paymentNews'
import { addPayment, bookingPlace, cancelPayment, decidePayments } from '../../model/payments'
import { payableSettlements } from '../../model/pending'
import { handlesBills, letsRooms, seesDeals } from '../../model/people'
import { depositOf } from '../../model/refunds'
import { seenOf } from '../../model/seen'
import { proposedSettlement, resubmitSettlement, settle } from '../../model/settlements'
import { builtInSubject } from '../../model/subjects'
import { isSettlement } from './periodic'

type Query = Record<string, any>

/** The tenants' settlements, or the owners'. */
const settlementSide = ({ queryType }: Query): Side => (Number(queryType) === 10 ? 'lease' : 'owner')

/**
 * The same desk fills queue 70 and decides in the audit endpoints, so the list and the decision
 * follow one rule.
 */
const approvalDesks = { lease: documentDesk(sides.lease.bill), owner: documentDesk(sides.owner.bill) }
const reviewDesks = {
  lease: paymentDesk(sides.lease.bill, 'review', { fits: isSettlement }),
  owner: paymentDesk(sides.owner.bill, 'review', { fits: isSettlement }),
}

/** The queues of settlements, by the codes of the pages. */
const settlementQueues: Record<number, (w: World, side: Side) => { id: string }[]> = {
  70: (w, side) => approvalDesks[side].rows(w).map(({ doc }) => doc),
  // Drafts and rejected settlements share a queue, because both wait for their submitter to change
  // them.
  71: (w, side) =>
    [approvalStates.draft, approvalStates.rejected].flatMap((status) => w.by(sides[side].bill, 'status', status)),
  72: (w, side) => payableSettlements(sides[side].bill)(w).map(({ doc }) => doc),
}

/**
 * `code` names the queue if it is given, which leaves `queryType` free to name the side: code 71
 * with type 10 lists the tenants' drafts and rejected ones. Without a code, `queryType` names the
 * queue itself, and a value such as 72 means the owners' side.
 */
function selectSettlements({ code, queryType, ...query }: Query, w: World, side: Side) {
  const place = settlementQueues[Number(isGiven(code) ? code : queryType)] ?? refuse('暂不支持该操作')
  // What remains of the query is the filter. It is applied to the bill with `name` and `date`
  // filled from its own name and due date.
  const wanted = workFilter(w, query)
  return place(w, side)
    .map(({ id }) => billOf(w, id))
    .filter((bill) => isSettlement(bill) && wanted({ ...bill, name: bill.doc.billName, date: bill.due }))
    .sort((a, b) => b.doc.id.localeCompare(a.doc.id))
}

/** Books the payment of a settlement, which was approved as a document. A refused one returns for correction. */
function bookSettlements(side: Side) {
  const { bill: kind } = sides[side]
  return (body: Query, w: World) => {
    const decision = decisionOf(body)
    for (const id of chosenIds(body)) {
      const { status } = w.need(kind, id)
      const { raised, open } = amounts(w, billOf(w, id))
      // A bill that is no longer agreed, or has nothing open, was dealt with in the meantime.
      if (status !== approvalStates.agreed || open <= 0) refuseHandled(w, [id])
      // Looks the bill up in the queue of payable settlements, worked out again for each id, as
      // the bookings before it have changed the world.
      if (!payableSettlements(kind)(w).some(({ doc }) => doc.id === id)) refuse('您没有处理该单据的权限')
      if (decision.agree) {
        // Books the whole open amount as one payment. It has to be put at its booking place before
        // it can be decided at 'book'.
        const payment = addPayment(w, id, { planAmount: open, payDate: decision.cashDate })
        w.put('Payment', payment.id, bookingPlace(payment.levels))
        decidePayments(w, 'book', [payment.id], decision)
      } else {
        // Once an amount was raised for the bill, it can't go back for correction, since the
        // payment would refer to a bill that may still change.
        if (raised) refuse('该结算账单已部分处理，不能驳回')
        noteDecision(w, { docId: id, status: 4, memo: decision.memo, desk: 'book' })
        // The new status moves the bill from the booking queue to queue 71.
        w.put(kind, id, { status: approvalStates.rejected })
      }
    }
  }
}

/** Reviews payments of settlements. A refused payment has to be made again. */
function reviewSettlements(body: Query, w: World) {
  for (const id of chosenIds(body)) {
    const { billId, sheetId } = w.need('Payment', id)
    // The request doesn't name the side, so it follows from the kind under which the bill is
    // found.
    const side = w.get(sides.lease.bill, billId) ? 'lease' : 'owner'
    // Passes one id at a time, because a request may mix payments of both sides, which belong to
    // different desks.
    reviewDesks[side].decide({ ...body, ids: [id] }, w)
    // Runs after the desk has accepted the refusal. A payment that belongs to a sheet isn't
    // cancelled here.
    if (!decisionOf(body).agree && !sheetId) cancelPayment(w, id)
  }
}

/**
 * The form calls the end date `billDate` and the note `billMemo`; they are renamed for the model.
 * `void` drops the result, so the endpoint returns nothing.
 */
const correctSettlement = (side: Side) => (form: Query, w: World) =>
  void resubmitSettlement(w, side, form.billId, { ...form, abortDate: form.billDate, memo: form.billMemo } as never)

serveTo(handlesBills, leaseBaseApi, {
  getPageListRentBillAbort(query, w) {
    const side = settlementSide(query)
    return page(
      selectSettlements(query, w, side),
      query,
      (bill) => ({
        ...billWithContract(w, side, bill),
        direction: bill.direction,
        seen: seenOf(w, bill.doc.id),
        accountNews: paymentWarning(w, bill),
      }),
      (bill) => ({ direction: bill.direction, amount: amounts(w, bill).open }),
    )
  },
  auditRentAgreementBill: approvalDesks.lease.decide,
  cashRentAgreementBill: bookSettlements('lease'),
  editRentAgreementBillAbort: correctSettlement('lease'),
})
/**
 * The account to which a submitted settlement is paid, and a warning if it has changed. Others only show the typed one,
 * since their form would store the owner's with them.
 */
function settlementPayee(w: World, bill: Bill) {
  const { status } = bill.doc
  // The caller spreads this after `billWithContract`, so an empty object leaves the account fields
  // from there as they are.
  if (bill.direction === 1 || (status !== approvalStates.pending && status !== approvalStates.agreed)) return {}
  const payment = paymentShown(w, bill)
  const { accountName, bankName, bankNo } = maskedAccount(w, bill, payment)
  return {
    objPersonAccountName: accountName,
    objPersonAccountMemo: bankName,
    objPersonAccountNo: bankNo,
    accountNews: paymentWarning(w, bill, payment),
  }
}

serveTo(seesDeals, newfunctionApi, {
  getDetailRentContractBill({ reqId }, w) {
    // Looks the id up among the owners' bills first, so that a lease's bill isn't shown under this
    // endpoint.
    const bill = billOf(w, w.need(sides.owner.bill, reqId).id)
    return {
      ...billWithContract(w, 'owner', bill),
      ...settlementPayee(w, bill),
      seen: seenOf(w, bill.doc.id),
      auditItemList: documentHistory(w, bill.doc),
    }
  },
  // A bill without fee lines gives an empty page.
  getPageListFlowByTypeFourDetail: ({ fromBillId, ...query }, w) =>
    page((billOf(w, fromBillId).doc.feeItemList ?? []) as Query[], query, ({ fkFeeItemType, realAmount, ...line }) => ({
      ...line,
      type: fkFeeItemType,
      amount: realAmount,
    })),
})
serveTo(handlesBills, newfunctionApi, {
  auditRentContractBill: approvalDesks.owner.decide,
  cashRentContractBill: bookSettlements('owner'),
  editRentContractBillAbort: correctSettlement('owner'),
  getPageListFlowByTypeFour: (query, w) => reviewDesks[settlementSide(query)].list({ ...query, type: undefined }, w),
  updateRentFlowStatusByTypeFour: reviewSettlements,
})

/** The codes of a handover's meters and fees. The tenant pays for water, and is refunded for the others. */
const [water, electricity, propertyFee] = [2, 3, 4]

/**
 * Settles a lease at its handover, under fixed subjects. The kept part of the deposit pays the open bills, and the rest
 * of it is income.
 */
function settleHandover({ id, handoverFormList = [], ...form }: Query, w: World) {
  // A missing row gives an empty object; its amount is then undefined, and `owed` drops the line.
  const fee = (type: number) => (handoverFormList as Query[]).find((row) => Number(row.type) === type) ?? {}
  const line = (subject: string, amount: Amount, memo?: string) => {
    const { id, name } = builtInSubject(w, subject)
    return { id, name, amount, memo }
  }
  // Values 120 and 150 give "120 → 150", followed by the note if there is one. Without an end
  // value, or with 0, only the note is left; a missing start counts as 0.
  const reading = (type: number) => {
    const { begVal, endVal, memo } = fee(type)
    return [isGiven(endVal) && Number(endVal) ? `${begVal || 0} → ${endVal}` : '', memo].filter(Boolean).join('，')
  }
  // With a deposit of 3000 and 1000 given back, 2000 is kept. If the arrears come to 800, the line
  // 提前退租违约金 gets the other 1200, so the incoming lines account for the whole kept part.
  const kept = minus(depositOf(w, 'lease', id), form.depositAmount)
  if (kept < 0) refuse('退还的押金不能超过已收押金')
  const { arrears } = proposedSettlement(w, 'lease', w.need(sides.lease.kind, id), kept)
  const lines = {
    inFeeItemList: [
      ...arrears,
      line('提前退租违约金', minus(kept, sum(arrears.map(({ amount }) => amount)))),
      line('其他收入', form.otherInAmount),
      line('水费', fee(water).amount, reading(water)),
    ],
    outFeeItemList: [
      line('押金支出', form.depositAmount),
      line('退还租金', form.rentAmount),
      line('电费', fee(electricity).amount, reading(electricity)),
      line('物业费支出', fee(propertyFee).amount, fee(propertyFee).memo),
    ],
  }
  // Drops lines whose amount is missing, zero or not a number. Negative amounts stay.
  const owed = (list: Pick<ReturnType<typeof line>, 'id' | 'name' | 'amount'>[]) =>
    list.filter(({ amount }) => Number(amount))
  const inFeeItemList = owed(lines.inFeeItemList)
  const outFeeItemList = owed(lines.outFeeItemList)
  // Without an end date in the form, the lease is settled as of today.
  settle(w, 'lease', id, { ...form, abortDate: form.abortDate || w.today, inFeeItemList, outFeeItemList })
}

serveTo(letsRooms, leaseApi, {
  // Ends the lease before settling it, with the date of the form. The other endpoint goes straight
  // to the settlement.
  abortRentContract(form, w) {
    endContract(w, 'lease', form.id, { abortDate: form.abortDate })
    settleHandover(form, w)
  },
  abortRentAgreement: settleHandover,
})
