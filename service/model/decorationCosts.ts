import { given } from '../kernel/kind'
import type { World } from '../kernel/world'
import { counted, type Counted } from './counted'

/** Of work that was called off, what had been paid by then has still been spent. */
const spent = (row: Counted): Counted => (row.bill.counts ? row : { ...row, due: row.paid, unpaid: 0 })

/** What decoration costs: every report of it, its drill-downs and the sums above the bills select among these. */
export const decorationCosts = (w: World, { fkProjectId, ...query }: Record<string, any>) =>
  counted(w, query, ['RentNovationBill'], () => true)
    .map(spent)
    .filter(({ due }) => due)
    .filter(({ bill }) => !given(fkProjectId) || String(bill.doc.fkProjectId) === String(fkProjectId))
