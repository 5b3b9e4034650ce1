import type { Side } from '../../../src/records/billPlan'
import { addDays, addTermMonths } from '../../../src/records/term'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import type { World } from '../../kernel/world'
import { contractOfBill, lastDay } from '../../model/contractBills'
import type { Bill } from '../../model/bills'
import { billWithContract } from '../../model/billRow'
import { isOverdue, type DueBill } from '../../model/dues'
import { asCreated } from '../../model/history'
import { roomNames } from '../../model/rooms'
import { isPeriodic } from './periodic'

/** The states of due bills, by the codes of the tabs: due soon, overdue, and contract about to end. */
const dueFilters: Record<number, (w: World, due: DueBill) => boolean> = {
  1: (w, due) => due.due <= addDays(w.today, 7) && !isOverdue(w, due),
  2: isOverdue,
  3: (w, due) => lastDay(contractOfBill(w, due)) <= addTermMonths(w.today, 1),
}
export const dueFilter = (w: World, timeType: unknown) => {
  const state = dueFilters[Number(timeType)]
  return (due: DueBill) => !state || state(w, due)
}

/** Groups dues by contract and period, the earliest first. */
export const duesByPeriod = (dues: readonly DueBill[]) =>
  groupBy(
    dues.toSorted((a, b) => a.due.localeCompare(b.due) || a.masterId.localeCompare(b.masterId)),
    ({ masterId, doc }) => `${masterId} ${doc.periodNum}`,
  )

/** A period as the boards show it, with its bills. */
export function periodRow(w: World, side: Side, dues: readonly DueBill[]) {
  const [first] = dues as [DueBill]
  const contract = contractOfBill(w, first)
  const { doc } = first
  const stateFlag = (state: number) => (dues.some((due) => dueFilters[state]!(w, due)) ? 1 : 0)
  return {
    id: doc.id,
    [side === 'lease' ? 'fkAgreementId' : 'fkContractId']: contract.id,
    houseNames: roomNames(w, contract.housingFormList),
    tenantName: first.person.name,
    perionNum: doc.periodNum,
    billDate: doc.billDate,
    payDateCreate: first.due,
    amount: sum(dues.map(({ open }) => open)),
    createName: asCreated(contract).fkDefEmpName,
    createTime: doc.createTime,
    fkCompanyId: contract.fkCompanyId,
    fkCompanyName: w.get('RentCompany', contract.fkCompanyId)?.name,
    statusOne: stateFlag(1),
    statusTwo: stateFlag(2),
    statusThree: stateFlag(3),
    itemList: dues.map((due) => ({
      ...billWithContract(w, side, due),
      // an owner's bill is its own payable item
      ...(side === 'owner' && { fkContractId: contract.id, fkContractBillPayId: due.doc.id }),
    })),
  }
}

/** The name of a bill with its period, the only difference between two months of a contract. */
export const nameWithPeriod = ({ doc }: Pick<Bill, 'doc'>) => ({
  billName: [doc.billName, isPeriodic({ doc }) && doc.billMemo].filter(Boolean).join(' '),
})

/** The name of an open bill, which tells a rest from a whole bill. */
export const nameWithRest = ({ doc, real, open }: DueBill): string => `${doc.billName}${open < real ? '（余款）' : ''}`

export const openTotal = (dues: readonly DueBill[]) => sum(dues.map(({ open }) => open))
