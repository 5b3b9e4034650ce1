import { billTypes, type Side } from '../../src/records/billPlan'
import { contractStates, type ContractRoom } from '../../src/records/contract'
import type { Claim } from '../../src/records/ending'
import { taskTypes } from '../../src/records/work'
import { minus } from '../../src/utils/money'
import type { World } from '../kernel/world'
import { states } from './approvals'
import { billKind, type Bill } from './bills'
import { dueOf, lessRest, settlementOf, sides, subjectOfBill } from './contractBills'
import { chargedFor, chargeOf, lateFrom, writeCharges } from './lateness'
import { noAccount } from './payee'
import { awaited, correctable, endedBy, reconsider, refundOf, settledWith, unchecked } from './refunds'
import type { Contract, ContractBill } from './stored'

/** what work on bills of contracts is about */
const tasks = {
  lease: ({ type }: ContractBill) => (type === billTypes.settlement ? taskTypes.tenant : taskTypes.rent),
  owner: ({ type }: ContractBill) => (type === billTypes.property ? taskTypes.property : taskTypes.owner),
}

/** What its record says of a bill that claims less than was agreed. A day less may cost the same. */
function lessOn({ type, waived, billMemo, totalAmountReal }: ContractBill, { amount, memo }: Claim) {
  if (waived || (!memo && amount === totalAmountReal)) return
  return { billMemo: memo ?? billMemo, ...(type === billTypes.late && { totalAmountAble: amount }) }
}

/** What is due on a bill until its contract's end, whatever has been paid. */
export const owedOf = (w: World, side: Side, contract: Contract, bill: ContractBill): Claim =>
  bill.type === billTypes.late ? lessRest(bill, chargeOf(w, contract, bill)) : dueOf(side, contract, bill)

/** What a bill claims of its own accord, before anything is settled: also money that is to be entered anew. */
export function claimOf(w: World, side: Side, contract: Contract, bill: ContractBill): Claim {
  const due = owedOf(w, side, contract, bill)
  return { ...due, amount: Math.max(due.amount, bill.reopened ?? 0) }
}

/** One list for all bills of a contract: where it has hundreds of rooms, one for each bill would fill the memory. */
const roomsOf = ([contract]: readonly Contract[]) =>
  contract!.housingFormList.map((room: ContractRoom) => room.fkHousingId)

for (const name of ['lease', 'owner'] as const) {
  const side = sides[name]
  const contractOf = (bill: ContractBill, w: World) => w.need(side.kind, bill.contractId)
  /** Only contracts that end have a settlement. */
  const settlementFor = (bill: ContractBill, contract: Contract, w: World) =>
    contract.abortDate && bill.type !== billTypes.settlement ? settlementOf(w, name, contract.id) : undefined

  /** What a bill claims by now, and the days that it is for. */
  function claim(bill: ContractBill, contract: Contract, w: World): Claim & Pick<Bill, 'settled'> {
    if (bill.type === billTypes.settlement) return { amount: bill.totalAmountReal }
    const settlement = settlementFor(bill, contract, w)
    const own = claimOf(w, name, contract, bill)
    // of the deposit what is given back is claimed again, so that a receipt that is deleted later is owed
    if (bill.type === billTypes.deposit)
      return settlement && !correctable(settlement)
        ? { ...own, amount: Math.max(refundOf(name, settlement) ?? 0, bill.reopened ?? 0) }
        : own
    const { paid, off } = endedBy(w, name, settlement, bill)
    const amount = off < own.amount ? minus(own.amount, off) : 0
    return {
      ...own,
      amount,
      settled: paid ? settledWith(w, name, settlement!, bill) : undefined,
    }
  }
  const read = (bill: ContractBill, w: World) => {
    const contract = contractOf(bill, w)
    const claimed = claim(bill, contract, w)
    return {
      // a settlement in the counterpart's favour turns the direction of money
      direction: (bill.direction as Bill['direction'] | undefined) ?? side.direction,
      real: bill.waived ? 0 : claimed.amount,
      less: lessOn(bill, claimed),
      settled: claimed.settled,
      waived: Boolean(bill.waived || bill.restWaived),
      lateFrom: lateFrom(contract, bill),
      masterId: contract.id,
      companyId: contract.fkCompanyId,
      // what was under way when the owner changed stays with the former one, and with that what a settlement pays
      person: bill.person ??
        (claimed.settled && settlementFor(bill, contract, w)?.person) ?? {
          type: side.personType,
          id: contract[`${side.person}Id`]!,
          name: contract[`${side.person}Name`]!,
        },
      rooms: w.fold(side.kind, 'id', contract.id, roomsOf),
      feeItemId: subjectOfBill(w, name, bill),
      task: tasks[name](bill),
      counts:
        contract.status !== contractStates.draft &&
        !bill.waived &&
        (bill.type !== billTypes.settlement || bill.status === states.agreed),
    }
  }
  billKind(side.bill, read, {
    due: ({ payDateCreate }) => payDateCreate,
    page: ({ id, type }) =>
      type === billTypes.settlement
        ? `/pagesC/rentHouse/clearRent/detail?id=${id}&checkStatus=true&billType=${name === 'owner' ? 2 : 1}`
        : `${side.page}?id=${id}`,
    flow: { name: '系统流水', page: ({ id }) => `/pagesB/batch/batchPaymentAdd?id=${id}&title=详情&detailState=2` },
    codes: side.codes,
    masters(bill, w) {
      const contract = contractOf(bill, w)
      const settlement = settlementFor(bill, contract, w)
      const charged = bill.type === billTypes.late ? chargedFor(w, bill) : []
      return [contract, settlement, awaited(w, name, settlement, bill), ...charged]
    },
    barred: (bill, w) => (bill.type === billTypes.settlement ? unchecked(w, name, bill) : undefined),
    moved(bill, w) {
      if (name === 'lease') writeCharges(w, contractOf(bill, w), bill)
      // whoever sold gets what has stayed under way since then, and nothing that is registered anew
      else if (bill.person) w.put(side.bill, bill.id, { person: undefined, ...noAccount })
    },
    freed: (bill, w) => reconsider(w, name, contractOf(bill, w), bill),
  })
}
