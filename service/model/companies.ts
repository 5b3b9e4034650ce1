import type { Records } from '../kernel/world'

/** The team's own companies, including stopped ones. All others are counterparts of bills. */
export const ownCompanies = (w: Records) => w.by('RentCompany', 'type', 1)

export const companyName = (w: Records, id: unknown): string => w.get('RentCompany', id)?.name ?? ''
