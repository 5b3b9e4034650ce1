import type { Side } from '../../../src/records/billPlan'
import { addDays, addTermMonths } from '../../../src/records/term'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import type { World } from '../../kernel/world'
import { lastDay } from '../../model/contractBills'
import type { Bill } from '../../model/bills'
import { namedBill } from '../../model/billRow'
import { overdue, type Due } from '../../model/dues'
import { asMade } from '../../model/history'
import { roomNames } from '../../model/rooms'
import { periodic } from './periodic'

const contractOf = (w: World, { masterId }: Pick<Bill, 'masterId'>) => w.find(masterId)!.doc

/** The states of due bills, by the codes of the tabs: due soon, overdue, and contract about to end. */
const states: Record<number, (w: World, due: Due) => boolean> = {
  1: (w, due) => due.due <= addDays(w.today, 7) && !overdue(w, due),
  2: overdue,
  3: (w, due) => lastDay(contractOf(w, due)) <= addTermMonths(w.today, 1),
}
export const inState = (w: World, timeType: unknown) => {
  const state = states[Number(timeType)]
  return (due: Due) => !state || state(w, due)
}

/** Groups dues by contract and period, the earliest first. */
export const periods = (dues: readonly Due[]) =>
  groupBy(
    dues.toSorted((a, b) => a.due.localeCompare(b.due) || a.masterId.localeCompare(b.masterId)),
    ({ masterId, doc }) => `${masterId} ${doc.periodNum}`,
  )

/** A period as the boards show it, with its bills. */
export function periodRow(w: World, side: Side, dues: readonly Due[]) {
  const [first] = dues as [Due]
  const contract = contractOf(w, first)
  const { doc } = first
  const is = (state: number) => (dues.some((due) => states[state]!(w, due)) ? 1 : 0)
  return {
    id: doc.id,
    [side === 'lease' ? 'fkAgreementId' : 'fkContractId']: contract.id,
    houseNames: roomNames(w, contract.housingFormList),
    tenantName: first.person.name,
    perionNum: doc.periodNum,
    billDate: doc.billDate,
    payDateCreate: first.due,
    amount: sum(dues.map(({ open }) => open)),
    createName: asMade(contract).fkDefEmpName,
    createTime: doc.createTime,
    fkCompanyId: contract.fkCompanyId,
    fkCompanyName: w.get('RentCompany', contract.fkCompanyId)?.name,
    statusOne: is(1),
    statusTwo: is(2),
    statusThree: is(3),
    itemList: dues.map((due) => ({
      ...namedBill(w, side, due),
      // an owner's bill is its own payable item
      ...(side === 'owner' && { fkContractId: contract.id, fkContractBillPayId: due.doc.id }),
    })),
  }
}

/** The name of a bill with its period, the only difference between two months of a contract. */
export const named = ({ doc }: Pick<Bill, 'doc'>) => ({
  billName: [doc.billName, periodic({ doc }) && doc.billMemo].filter(Boolean).join(' '),
})

/** The name of an open bill, which tells a rest from a whole bill. */
export const openName = ({ doc, real, open }: Due): string => `${doc.billName}${open < real ? '（余款）' : ''}`

export const openOf = (dues: readonly Due[]) => sum(dues.map(({ open }) => open))
