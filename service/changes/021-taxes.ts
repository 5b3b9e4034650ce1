import type { Change } from '../kernel/changes'

/** Taxes are payment requests. The records that stood for them came with the sample data alone. */
export const change: Change = (_, teams) => {
  for (const team of teams) for (const { id } of team.all('RentTax')) team.remove('RentTax', id)
}
