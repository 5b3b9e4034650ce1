import { each, type Change } from '../kernel/changes'

/** Money that has moved between accounts waits for no check. */
export const change: Change = (_, teams) => {
  for (const team of teams) each(team, 'RentTransfer', ({ status }) => (status === 2 ? { status: 3 } : undefined))
}
