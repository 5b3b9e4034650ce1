import type { Change } from '../kernel/changes'

/** Removes the tax records, which only the sample data had. Taxes are payment requests. */
export const change: Change = (_, teams) => {
  for (const team of teams) for (const { id } of team.all('RentTax')) team.remove('RentTax', id)
}
