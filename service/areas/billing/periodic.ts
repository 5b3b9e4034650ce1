import { billTypes } from '../../../src/records/billPlan'
import type { Bill } from '../../model/bills'

/** When a contract has ended it is settled, by a bill that has desks of its own. All others are periodic. */
export const settlement = ({ doc }: Pick<Bill, 'doc'>) => doc.type === billTypes.settlement
export const periodic = (bill: Pick<Bill, 'doc'>) => !settlement(bill)
