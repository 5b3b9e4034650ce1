import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import { page, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { isHidden } from '../../model/bills'
import { counted, totals, whole } from '../../model/counted'
import { seesMoney } from '../../model/people'

/** Payment requests of a year, without those whose payee the user may not see. */
const payments = (w: World, { companyId: fkCompanyId, year: billYear }: Record<string, any>) =>
  counted(w, { fkCompanyId, billYear, inOutType: 2 }, ['RentOtherBill']).filter(({ bill }) => !isHidden(bill))

const reimbursed = 2

serveTo(seesMoney, leaseBaseApi, {
  getPageListRentOtherFeeTotal: (query, w) =>
    groupBy(payments(w, query), ({ bill }) => bill.companyId).map((rows) => {
      const { due: total, paid: ordinary, unpaid: monopolize } = totals(rows)
      const { companyId } = rows[0]!.bill
      return { companyId, companyName: w.get('RentCompany', companyId)?.name, ordinary, monopolize, total }
    }),
  /** Each of the two lists shows its part of a partly paid request. */
  getPageListRentOtherFeeTotalByList({ type, ...query }, w) {
    const part = Number(type) === reimbursed ? 'paid' : 'unpaid'
    const rows = whole(payments(w, query)).filter((row) => row[part])
    return page(rows, query, ({ bill, ...row }) => ({ ...show(bill.kind, bill.doc, w), applyAmount: row[part] }))
  },
})
