import type { RentAgreement, RentContract } from '@/records/contract'

/** What a form hands to the page that makes its bills. It is gone after a reload; that page then goes back. */
export const handed: { conTractInfo?: RentAgreement; agreentmentInfo?: RentContract } = {}

/** A copy of its own: what the plan adds to the record stays out of the form. */
export const copy = <T>(record: T): T => JSON.parse(JSON.stringify(record))
