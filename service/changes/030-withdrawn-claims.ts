import { updateEach, type Change } from '../kernel/changes'

const [draft, rejected] = [1, 4]

/** Rejects withdrawn claims and shares of dividends. As drafts, their submitters could neither find nor correct them. */
export const change: Change = (_, teams) => {
  for (const team of teams)
    updateEach(team, 'RentOtherBill', ({ status, claimedAt, dividendId }) =>
      status === draft && (claimedAt || dividendId) ? { status: rejected } : undefined,
    )
}
