import { given } from '../kernel/kind'
import type { World } from '../kernel/world'
import { counted } from './counted'

/** The costs of decoration, from which all its reports, lists and totals select. */
export const decorationCosts = (w: World, { fkProjectId, ...query }: Record<string, any>) =>
  counted(w, query, ['RentNovationBill']).filter(
    ({ bill }) => !given(fkProjectId) || String(bill.doc.fkProjectId) === String(fkProjectId),
  )
