import { updateEach, type Change } from '../kernel/changes'

/** Invoices of one buyer are found by its name, since its tax number may change or be missing. */
export const change: Change = (_, teams) => {
  for (const team of teams) updateEach(team, 'RentInvoiceApply', ({ companyName }) => ({ companyCode: companyName }))
}
