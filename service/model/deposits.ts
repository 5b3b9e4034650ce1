import { deposits } from '../../src/records/contract'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'

/** Deposits of contracts have subjects of their own; for those of decorations a team adds one by this name. */
export const contractDeposits: readonly string[] = Object.values(deposits)
export const decorationDeposit = '装修押金'

const idsOf = (subjects: readonly Doc[]) => subjects.map(({ id }) => id)
export const decorationDeposits = (w: World) => w.fold('RentFeeItem', 'name', decorationDeposit, idsOf)

/** Whether money under a subject is only held, and goes back one day. */
export const isDeposit = (w: World, subject: unknown) =>
  contractDeposits.includes(String(subject)) || decorationDeposits(w).includes(String(subject))
