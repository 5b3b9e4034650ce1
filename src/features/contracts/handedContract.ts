import type { RentAgreement, RentContract } from '@/records/contract'

/** The contract that a form hands to the page with its bills. Empty after a reload; that page then goes back. */
export const handedContract: { lease?: RentAgreement; ownerContract?: RentContract } = {}
