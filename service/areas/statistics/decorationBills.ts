/*
 * Answers three requests about decoration: a tree of costs, the bills behind one of its amounts,
 * and the payments behind one. The tree is built from bills or from payments, by the code in
 * `dataBelong`. Both sources give rows with a bill and its `due`, `paid` and `unpaid`, so that
 * `costTree` can total them alike. The two lists first rename the payee filter, then read the same
 * sources as the tree, sort by date and cut out a page.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import { minus } from '../../../src/utils/money'
import { isGiven, page, show } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { billFilter, billOfPayment, livePayments, subjectAlone } from '../../model/bills'
import { decorationCosts } from '../../model/decorationCosts'
import { workRow } from '../../model/desks'
import { billTotals, joinParts, type DividedBill } from '../../model/dividedBills'
import { amountForRooms, roomFilter } from '../../model/flows'
import { paymentWork } from '../../model/pending'
import { seesMoney } from '../../model/people'
import { isWithin, period } from '../../model/period'
import type { Payment } from '../../model/stored'
import { subjectPath } from '../../model/subjects'

type Query = Record<string, any>
/**
 * Here `due`, `paid` and `unpaid` are those of the one payment, not of its whole bill.
 */
interface DecorationPayment extends DividedBill {
  payment: Payment
  date: string
}

/** Payments on decoration bills, moved or planned, by their day. */
function decorationPayments(w: World, { fkProjectId, ...query }: Query): DecorationPayment[] {
  const days = period(w.today, query)
  const wanted = billFilter(w, query)
  const fits = roomFilter(w, query)
  return w
    .all('RentNovationBill')
    .filter((bill) => !isGiven(fkProjectId) || String(bill.fkProjectId) === String(fkProjectId))
    .flatMap(({ id }) => livePayments(w, id))
    .map((payment) => ({ payment, bill: billOfPayment(w, payment) }))
    .filter(({ bill }) => wanted(bill) && (!fits || bill.rooms.some(fits)))
    .map(({ payment, bill }) => {
      // With a filter on rooms, a payment counts just with the part for the rooms that fit,
      // otherwise in full.
      const due = fits ? amountForRooms(payment.payAmount, bill.rooms, fits) : payment.payAmount
      // A payment has moved in full or not at all: of 500 due, `paid` is 500 and `unpaid` 0 once
      // there is a cash date, before that 0 and 500.
      const paid = payment.cashDate ? due : 0
      // The day it moved goes before the planned one, and the bill's due date fills in for both.
      // The period is compared with this date, so it has to be filtered after this step.
      const date = payment.cashDate || payment.payDate || bill.due
      return { payment, bill, date, due, paid, unpaid: minus(due, paid) }
    })
    .filter(({ date }) => isWithin(date, days))
}

/**
 * The `dataBelong` that builds the tree from payments. With another value or none, it shows the
 * costs of the bills.
 */
const flowListCode = 2

/** Costs by parent subject, subject and payee. */
function costTree(w: World, rows: readonly DividedBill[]) {
  const path = ({ bill }: DividedBill) => subjectPath(w, bill.feeItemId)
  // The path ends with the subject itself, so the parent is the last but one. A subject without a
  // parent is its own group: A > B > C gives B, and A alone gives A. An empty path ends up under
  // 其他.
  const above = (row: DividedBill) => path(row).at(-2) ?? path(row).at(-1)
  return groupBy(rows, (row) => above(row)?.id ?? '').map((group) => {
    const { due, paid, unpaid } = billTotals(group)
    return {
      twoFeeName: above(group[0]!)?.name ?? '其他',
      twoTotal: due,
      twoTotalOk: paid,
      twoTotalUn: unpaid,
      twoList: groupBy(group, ({ bill }) => bill.feeItemId ?? '').map((subject) => {
        const { due, paid, unpaid } = billTotals(subject)
        return {
          threeFeeId: subjectAlone(subject[0]!.bill.feeItemId),
          threeFeeName: path(subject[0]!).at(-1)?.name ?? '其他',
          threeTotal: due,
          threeTotalOk: paid,
          threeTotalUn: unpaid,
          threeList: groupBy(subject, ({ bill }) => bill.person.id).map((some) => {
            const { due, paid, unpaid } = billTotals(some)
            const { id, name } = some[0]!.bill.person
            return { objPersonId: id, objPersonName: name, amount: due, amountOk: paid, amountUn: unpaid }
          }),
        }
      }),
    }
  })
}

/**
 * Replaces `objPersonId` even if the request has no `fkPeopleId`.
 */
const payeeQuery = ({ fkPeopleId, ...query }: Query) => ({ ...query, objPersonId: fkPeopleId })

serveTo(seesMoney, leaseBaseApi, {
  getPageStaticNovationByCFIPerson: (query, w) =>
    costTree(w, Number(query.dataBelong) === flowListCode ? decorationPayments(w, query) : decorationCosts(w, query)),
  /** the bills behind an amount of 装修统计 */
  getPageListRentNovationBill: when({ queryType: 60 }, (query, w) => {
    // Sorted before the page is cut, with the latest due date first. The row's `due` then
    // overwrites the bill's own `applyAmount`, so that the list adds up to the amount it explains.
    const rows = joinParts(decorationCosts(w, payeeQuery(query))).sort((a, b) => b.bill.due.localeCompare(a.bill.due))
    return page(rows, query, ({ bill, due }) => ({ ...show(bill.kind, bill.doc, w), applyAmount: due }))
  }),
  /** the payments behind an amount of 装修统计 */
  getPageListRentNovationFlow: when({ queryType: 40 }, (query, w) => {
    // The latest day comes first. `amount` is set after the work row is spread, since a filter on
    // rooms may leave just a part of the payment.
    const rows = decorationPayments(w, payeeQuery(query)).sort((a, b) => b.date.localeCompare(a.date))
    return page(rows, query, ({ payment, bill, due }) => ({
      ...workRow(w, paymentWork(w, payment, bill)),
      amount: due,
      memo: payment.memo || bill.doc.billActive,
    }))
  }),
})
