import { isGiven } from '../kernel/kind'
import type { World } from '../kernel/world'
import { dividedBills } from './dividedBills'

/** The costs of decoration, from which all its reports, lists and totals select. */
export const decorationCosts = (w: World, { fkProjectId, ...query }: Record<string, any>) =>
  dividedBills(w, query, ['RentNovationBill']).filter(
    ({ bill }) => !isGiven(fkProjectId) || String(bill.doc.fkProjectId) === String(fkProjectId),
  )
