import type { Side } from '../../src/records/billPlan'
import type { Doc } from '../kernel/store'
import { cachedForTeam, type World } from '../kernel/world'
import { amounts, billOf } from './bills'
import { billsOf, settlementOf, sides } from './contractBills'
import type { Contract } from './stored'

/** With `w.fold` another object each time one of the records has changed. */
const newMark = () => ({})

const openByContract = new WeakMap<Contract, { marks: unknown[]; open: Doc[] }>()

/** The bills of a contract that have an open amount, cached until something changes on which that depends. */
function openBillsOf(w: World, today: string, side: Side, contract: Contract): Doc[] {
  const { id } = contract
  const settlement = settlementOf(w, side, id)
  const marks = [
    today, // late charges grow
    w.fold(sides[side].bill, 'contractId', id, newMark),
    w.fold('Payment', 'masterId', id, newMark),
    // the next lease may use the settlement's credit
    settlement && w.fold('Payment', 'deductionBillId', settlement.id, newMark),
  ]
  const known = openByContract.get(contract)
  if (known?.marks.every((mark, index) => mark === marks[index])) return known.open
  const open = billsOf(w, side, id).filter((bill) => amounts(w, billOf(w, bill.id)).open > 0)
  openByContract.set(contract, { marks, open })
  return open
}

/** All bills of contracts that have an open amount. Reading only these is much faster, since most are paid. */
export const openBills = cachedForTeam((w): ReadonlySet<Doc> => {
  const { today } = w // asking the clock for each contract would be slow
  const openOn = (side: Side) => w.all(sides[side].kind).flatMap((one) => openBillsOf(w, today, side, one))
  return new Set([...openOn('lease'), ...openOn('owner')])
})
