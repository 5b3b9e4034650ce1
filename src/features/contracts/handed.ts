import type { RentAgreement, RentContract } from '@/records/contract'

/** What a form hands to the page that makes its bills. It is gone after a reload; that page then goes back. */
export const handed: { lease?: RentAgreement; ownerContract?: RentContract } = {}
