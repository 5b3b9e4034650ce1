import { billTypes } from '../../../src/records/billPlan'
import type { Bill } from '../../model/bills'

/** Whether a bill is the settlement of an ended contract, which has queues of its own. All other bills are periodic. */
export const isSettlement = ({ doc }: Pick<Bill, 'doc'>) => doc.type === billTypes.settlement
export const isPeriodic = (bill: Pick<Bill, 'doc'>) => !isSettlement(bill)
