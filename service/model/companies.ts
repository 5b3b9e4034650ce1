import type { Records } from '../kernel/world'

/** The team's own companies, also those that were stopped. All others are counterparts of bills. */
export const ownCompanies = (w: Records) => w.by('RentCompany', 'type', 1)
