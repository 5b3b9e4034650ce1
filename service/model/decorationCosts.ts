import { given } from '../kernel/kind'
import type { World } from '../kernel/world'
import { counted } from './counted'

/** What decoration costs: every report of it, its drill-downs and the sums above the bills select among these. */
export const decorationCosts = (w: World, { fkProjectId, ...query }: Record<string, any>) =>
  counted(w, query, ['RentNovationBill']).filter(
    ({ bill }) => !given(fkProjectId) || String(bill.doc.fkProjectId) === String(fkProjectId),
  )
