import { billTypes, type Side } from '../../src/records/billPlan'
import { contractStates, type ContractRoom } from '../../src/records/contract'
import type { OwedAmount } from '../../src/records/ending'
import { taskTypes } from '../../src/records/work'
import { minus } from '../../src/utils/money'
import type { World } from '../kernel/world'
import { declareBills, withCurrentName, type Bill } from './bills'
import { owedOnPlan, settlementOf, sides, subjectOfBill, subtractWaiver } from './contractBills'
import { approvalStates, canBeCorrected } from './documents'
import { addLateCharges, chargeSources, lateCharge, lateFrom } from './lateness'
import { noAccount } from './payee'
import {
  coveredParts,
  depositRefund,
  reconsiderSettlement,
  settledPart,
  settlementArrears,
  settlementFault,
} from './refunds'
import type { Contract, ContractBill } from './stored'

/** the topics of tasks on contracts' bills */
const tasks = {
  lease: ({ type }: ContractBill) => (type === billTypes.settlement ? taskTypes.tenant : taskTypes.rent),
  owner: ({ type }: ContractBill) => (type === billTypes.property ? taskTypes.property : taskTypes.owner),
}

/**
 * The fields that show a reduced bill; undefined if nothing has changed, or the bill was waived. The amount may be the
 * same although the bill covers fewer days.
 */
function reducedFields({ type, waived, billMemo, totalAmountReal }: ContractBill, { amount, memo }: OwedAmount) {
  if (waived || (!memo && amount === totalAmountReal)) return
  return { billMemo: memo ?? billMemo, ...(type === billTypes.late && { totalAmountAble: amount }) }
}

/** The amount due on a bill until its contract's end, paid or not. */
export const owedUntilEnd = (w: World, side: Side, contract: Contract, bill: ContractBill): OwedAmount =>
  bill.type === billTypes.late ? subtractWaiver(bill, lateCharge(w, contract, bill)) : owedOnPlan(side, contract, bill)

/**
 * The amount due on a bill without its contract's settlement, including payments that were withdrawn and are to be
 * entered again.
 */
export function owedWithReopened(w: World, side: Side, contract: Contract, bill: ContractBill): OwedAmount {
  const due = owedUntilEnd(w, side, contract, bill)
  return { ...due, amount: Math.max(due.amount, bill.reopened ?? 0) }
}

/**
 * The rooms of a contract as one shared list, since a list for each bill would fill the memory if there are hundreds of
 * rooms.
 */
const roomIdsOf = ([contract]: readonly Contract[]) =>
  contract!.housingFormList.map((room: ContractRoom) => room.fkHousingId)

for (const name of ['lease', 'owner'] as const) {
  const side = sides[name]
  const personId = `${side.person}Id` as const
  const contractOf = (bill: ContractBill, w: World) => w.need(side.kind, bill.contractId)
  /** The settlement that may pay a bill; only ended contracts have one. */
  const settlementFor = (bill: ContractBill, contract: Contract, w: World) =>
    contract.abortDate && bill.type !== billTypes.settlement ? settlementOf(w, name, contract.id) : undefined

  /** The current claim of a bill, with the days that it covers. */
  function claim(bill: ContractBill, contract: Contract, w: World): OwedAmount & Pick<Bill, 'settled'> {
    if (bill.type === billTypes.settlement) return { amount: bill.totalAmountReal }
    const settlement = settlementFor(bill, contract, w)
    const own = owedWithReopened(w, name, contract, bill)
    // the deposit's bill still claims the part that is returned, so that it is owed if its receipt is deleted later
    if (bill.type === billTypes.deposit)
      return settlement && !canBeCorrected(settlement)
        ? { ...own, amount: Math.max(depositRefund(name, settlement) ?? 0, bill.reopened ?? 0) }
        : own
    const { paid, off } = coveredParts(w, name, settlement, bill)
    const amount = off < own.amount ? minus(own.amount, off) : 0
    return {
      ...own,
      amount,
      settled: paid ? settledPart(w, name, settlement!, bill) : undefined,
    }
  }
  const read = (bill: ContractBill, w: World) => {
    const contract = contractOf(bill, w)
    const claimed = claim(bill, contract, w)
    return {
      // a settlement in the counterpart's favour turns the direction of money
      direction: (bill.direction as Bill['direction'] | undefined) ?? side.direction,
      real: bill.waived ? 0 : claimed.amount,
      less: reducedFields(bill, claimed),
      settled: claimed.settled,
      waived: Boolean(bill.waived || bill.restWaived),
      lateFrom: lateFrom(w, contract, bill),
      masterId: contract.id,
      companyId: contract.fkCompanyId,
      // payments under way when the owner changed stay with the former owner, and so does the part that a settlement
      // pays
      person: withCurrentName(
        w,
        bill.person ??
          (claimed.settled && settlementFor(bill, contract, w)?.person) ?? {
            type: side.personType,
            id: contract[personId]!,
            name: contract[`${side.person}Name`]!,
          },
      ),
      rooms: w.fold(side.kind, 'id', contract.id, roomIdsOf),
      feeItemId: subjectOfBill(w, name, bill),
      task: tasks[name](bill),
      counts:
        contract.status !== contractStates.draft &&
        !bill.waived &&
        (bill.type !== billTypes.settlement || bill.status === approvalStates.agreed),
    }
  }
  declareBills(side.bill, read, {
    due: ({ payDateCreate }) => payDateCreate,
    page(bill) {
      const { id, type } = bill
      if (type !== billTypes.settlement) return `${side.page}?id=${id}`
      // without `checkStatus`, the page offers to correct it
      const decided = canBeCorrected(bill) ? '' : '&checkStatus=true'
      return `/pagesC/rentHouse/clearRent/detail?id=${id}${decided}&billType=${name === 'owner' ? 2 : 1}`
    },
    flow: { name: '系统流水', page: ({ id }) => `/pagesB/batch/batchPaymentAdd?id=${id}&title=详情&detailState=2` },
    codes: side.codes,
    masters(bill, w) {
      const contract = contractOf(bill, w)
      const settlement = settlementFor(bill, contract, w)
      const charged = bill.type === billTypes.late ? chargeSources(w, bill) : []
      const person = w.find(bill.person?.id ?? contract[personId])?.doc
      const formerOwner = settlement?.person && w.find(settlement.person.id)?.doc
      return [contract, person, settlement, formerOwner, settlementArrears(w, name, settlement, bill), ...charged]
    },
    barred: (bill, w) => (bill.type === billTypes.settlement ? settlementFault(w, name, bill) : undefined),
    moved(bill, w) {
      if (name === 'lease') addLateCharges(w, contractOf(bill, w), bill)
      // once its payments change, the bill no longer belongs to the former owner
      else if (bill.person) w.put(side.bill, bill.id, { person: undefined, ...noAccount })
    },
    freed: (bill, w, payment) => reconsiderSettlement(w, name, contractOf(bill, w), bill, payment),
  })
}
