/*
 * Answers two queries on a year's payment requests: the totals of each company, and the requests
 * behind a paid or an unpaid total. Both begin with `paymentRequests`, so a figure and its list
 * rest on the same bills.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import { page, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { hidesPerson } from '../../model/bills'
import { billTotals, dividedBills, joinParts } from '../../model/dividedBills'
import { seesMoney } from '../../model/people'

/** Those of a year, without those whose payee the user may not see. */
const paymentRequests = (w: World, { companyId: fkCompanyId, year: billYear }: Record<string, any>) =>
  dividedBills(w, { fkCompanyId, billYear, inOutType: 2 }, ['RentOtherBill']).filter(({ bill }) => !hidesPerson(bill))

/**
 * Any other `type`, also a missing one, gives the unpaid list.
 */
const paidList = 2

serveTo(seesMoney, leaseBaseApi, {
  getPageListRentOtherFeeTotal: (query, w) =>
    groupBy(paymentRequests(w, query), ({ bill }) => bill.companyId).map((rows) => {
      const { due: total, paid: ordinary, unpaid: monopolize } = billTotals(rows)
      const { companyId } = rows[0]!.bill
      return { companyId, companyName: w.get('RentCompany', companyId)?.name, ordinary, monopolize, total }
    }),
  /** Each of the two lists shows its part of a partly paid request. */
  getPageListRentOtherFeeTotalByList({ type, ...query }, w) {
    const part = Number(type) === paidList ? 'paid' : 'unpaid'
    // A part of zero drops the row: with 300 paid and nothing open, a request is only in the paid
    // list.
    const rows = joinParts(paymentRequests(w, query)).filter((row) => row[part])
    // `applyAmount` stands after the spread, so the part replaces any amount that `show` gives
    // under that name.
    return page(rows, query, ({ bill, ...row }) => ({ ...show(bill.kind, bill.doc, w), applyAmount: row[part] }))
  },
})
