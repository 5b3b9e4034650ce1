import { updateEach, type Change } from '../kernel/changes'

/** Completes transfers between accounts that wait for a review, which they don't need any more. */
export const change: Change = (_, teams) => {
  for (const team of teams) updateEach(team, 'RentTransfer', ({ status }) => (status === 2 ? { status: 3 } : undefined))
}
