import { depositSubjects } from '../../src/records/contract'
import type { Doc } from '../kernel/store'

/**
 * The subjects of contracts' deposits. Those for deposits of decorations are added by each team, under one of the
 * `decorationNames`.
 */
export const contractDeposits: readonly string[] = Object.values(depositSubjects)
export const decorationDeposit = '装修押金'
const decorationNames = [decorationDeposit, '装修保证金']

/**
 * Whether a subject that a team has added is called one of the `decorationNames`, or was when money was booked under it.
 * By the present name alone, renaming it would turn the deposits of closed years into income.
 */
export const isDecorationDeposit = ({ name, bookedAs = name }: Doc) => decorationNames.includes(bookedAs)
