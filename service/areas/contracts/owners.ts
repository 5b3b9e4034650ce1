/*
 * Answers requests that pass contracts on to a new owner or another responsible member, and lists
 * contracts by person. A transfer is checked in its handler and then carried out by `changeOwner`,
 * which works through renewals, bills, payments, rooms and the log in turn. The lists and the log
 * are read in reverse of their stored order and cut into pages.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { contractName, contractStates, ownerFields, type ContractRoom } from '../../../src/records/contract'
import { inUse, page, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { amounts, billOf, payeeOf } from '../../model/bills'
import { billsOf, sides } from '../../model/contractBills'
import { hasLaterContract } from '../../model/contractRooms'
import { contractWithSigner, handOverContract } from '../../model/contracts'
import { noAccount, storedAccount } from '../../model/payee'
import { keepsOwners, letsRooms, seesDeals } from '../../model/people'
import { setRoomOwner } from '../../model/rooms'
import { isDrafted } from '../../model/sheets'
import type { Contract } from '../../model/stored'
import { ownerRow } from './people'

/**
 * Gives a contract and its renewals to a new owner, except those that have ended or were signed with somebody else.
 * Payments that are under way stay with the former owner.
 */
function changeOwner(w: World, contract: Contract, owner: Doc) {
  // Renewals come before the check for an ended contract, so an ended one still passes the change
  // on. They are also compared while `contract` has its former owner.
  for (const renewal of w.by('RentContract', 'reletContractId', contract.id))
    if (renewal.fkOwnerId === contract.fkOwnerId) changeOwner(w, renewal, owner)
  if (contract.status === contractStates.ended) return
  for (const { id } of billsOf(w, 'owner', contract.id)) {
    const bill = billOf(w, id)
    // the part that a settlement pays goes to the owner with whom it is settled
    const { raised, open } = amounts(w, { ...bill, settled: undefined })
    // With nothing raised, no payee needs to be kept, only an account number that was set on the
    // bill has to go.
    if (!raised) {
      if (bill.doc.objPersonAccountNo) w.put(sides.owner.bill, id, noAccount)
      continue
    }
    const payments = w.by('Payment', 'billId', id)
    const underWay = payments.filter((payment) => !isDrafted(w, payment))
    // Payee and account are fixed on the payment itself, because the bill from which they are
    // derived may lose them below.
    for (const payment of underWay) {
      const account = storedAccount(bill, payment)
      w.put('Payment', payment.id, { person: { ...payeeOf(payment, bill), account } })
    }
    // A bill with nothing open and no drafted payment keeps the former owner. If a part is open or
    // one payment is still a draft, the person is cleared and the rest follows the contract's new
    // owner.
    const isWhole = open <= 0 && underWay.length === payments.length
    w.put(sides.owner.bill, id, isWhole ? { person: bill.person } : { person: undefined, ...noAccount })
  }
  const fields = { ...ownerFields(ownerRow(owner)), name: contractName(owner.name) }
  // A draft gets only the new names and fields: its rooms aren't touched and no change is logged.
  if (contract.status === contractStates.draft) return void w.put('RentContract', contract.id, fields)
  // A room that already has a later contract keeps the owner it has.
  for (const { fkHousingId } of contract.housingFormList as ContractRoom[])
    if (!hasLaterContract(w, contract, fkHousingId)) setRoomOwner(w, fkHousingId, owner.id)
  // the rooms stay with this owner if the contract is unlocked
  w.put('RentContract', contract.id, { ...fields, replaceOwnerTag: 1, ownersBefore: undefined })
  w.add('OwnerChange', {
    contractId: contract.id,
    fkOldOwnerName: show('RentContract', contract, w).fkOwnerName,
    fkNowOwnerName: owner.name,
    createName: w.member?.name,
  })
}

serveTo(keepsOwners, newfunctionApi, {
  transferOwner({ contractId, ownerId }, w) {
    const contract = w.need('RentContract', contractId)
    const owner = w.need('RentOwner', ownerId, '业主不存在或已删除')
    if (!inUse(owner)) refuse('业主不存在或已删除')
    // Only the contract that is asked for has to be locked. Its renewals may be drafts.
    if (contract.status !== contractStates.locked) refuse('合约未锁定，不能更换业主')
    if (owner.id === contract.fkOwnerId) refuse('新业主与原业主相同')
    changeOwner(w, contract, owner)
  },
})
serveTo(letsRooms, newfunctionApi, {
  /** Gives contracts of one side to another responsible member. */
  adjustEmper({ type, fkEnterPriseEmpId, contractIds = [] }, w) {
    // All checks come before the loop, so a refusal leaves every contract with its present keeper.
    const keeper = w.need('EnterpriseEmp', fkEnterPriseEmpId, '请选择维护人员')
    if (!inUse(keeper)) refuse('该人员已离职')
    if (!contractIds.length) refuse('请至少选择一项合约')
    // Type 1 means leases, and any other value is taken as owners' contracts.
    const { kind } = Number(type) === 1 ? sides.lease : sides.owner
    for (const id of contractIds) handOverContract(w, kind, id, { fkDefEmpId: keeper.id, fkDefEmpName: keeper.name })
  },
})
serveTo(seesDeals, newfunctionApi, {
  transferOwnerLog: ({ reqId, ...query }, w) => page(w.by('OwnerChange', 'contractId', reqId).toReversed(), query),
})

/**
 * Builds a handler for one kind of contract, in which `reqId` is the id of the person, not of a
 * contract.
 */
const listContractsOf =
  (kind: 'RentAgreement' | 'RentContract', person: keyof Contract) => (query: Record<string, any>, w: World) =>
    page(w.by(kind, person, query.reqId).toReversed(), query, (contract) => contractWithSigner(w, contract))
serveTo(seesDeals, leaseApi, {
  getListOwnerContract: listContractsOf('RentContract', 'fkOwnerId'),
  getListTenantAgreement: listContractsOf('RentAgreement', 'fkTenantId'),
})
