import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { contractName, contractStates, ownerFields, type ContractRoom } from '../../../src/records/contract'
import { inUse, page, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { amounts, billOf, payeeOf } from '../../model/bills'
import { billsOf, sides } from '../../model/contractBills'
import { described, handOver } from '../../model/contracts'
import { namedAccount, noAccount } from '../../model/payee'
import { keepsOwners, letsRooms, seesDeals } from '../../model/people'
import { setOwner } from '../../model/rooms'
import { isDrafted } from '../../model/sheets'
import type { Contract } from '../../model/stored'
import { ownerRow } from './people'

serveTo(keepsOwners, newfunctionApi, {
  /**
   * Gives a contract to a new owner, who gets further payments and drafts; those under way stay with the former one.
   */
  transferOwner({ contractId, ownerId }, w) {
    const contract = w.need('RentContract', contractId)
    const owner = w.need('RentOwner', ownerId, '业主不存在或已删除')
    if (!inUse(owner)) refuse('业主不存在或已删除')
    if (contract.status !== contractStates.locked) refuse('合约未锁定，不能更换业主')
    if (owner.id === contract.fkOwnerId) refuse('新业主与原业主相同')
    for (const { id } of billsOf(w, 'owner', contract.id)) {
      const bill = billOf(w, id)
      // the part that a settlement pays goes to the owner with whom it is settled
      const { raised, open } = amounts(w, { ...bill, settled: undefined })
      if (!raised) {
        if (bill.doc.objPersonAccountNo) w.put(sides.owner.bill, id, noAccount)
        continue
      }
      const payments = w.by('Payment', 'billId', id)
      const underWay = payments.filter((payment) => !isDrafted(w, payment))
      for (const payment of underWay) {
        const account = namedAccount(bill, payment)
        w.put('Payment', payment.id, { person: { ...payeeOf(payment, bill), account } })
      }
      const isWhole = open <= 0 && underWay.length === payments.length
      w.put(sides.owner.bill, id, isWhole ? { person: bill.person } : { person: undefined, ...noAccount })
    }
    for (const { fkHousingId } of contract.housingFormList as ContractRoom[]) setOwner(w, fkHousingId, owner.id)
    w.put('RentContract', contract.id, {
      ...ownerFields(ownerRow(owner)),
      replaceOwnerTag: 1,
      name: contractName(owner.name),
      ownersBefore: undefined, // the rooms stay with this owner if the contract is unlocked
    })
    w.add('OwnerChange', {
      contractId: contract.id,
      fkOldOwnerName: show('RentContract', contract, w).fkOwnerName,
      fkNowOwnerName: owner.name,
      createName: w.member?.name,
    })
  },
})
serveTo(letsRooms, newfunctionApi, {
  /** Gives contracts of one side to another responsible member. */
  adjustEmper({ type, fkEnterPriseEmpId, contractIds = [] }, w) {
    const keeper = w.need('EnterpriseEmp', fkEnterPriseEmpId, '请选择维护人员')
    if (!inUse(keeper)) refuse('该人员已离职')
    if (!contractIds.length) refuse('请至少选择一项合约')
    const { kind } = Number(type) === 1 ? sides.lease : sides.owner
    for (const id of contractIds) handOver(w, kind, id, { fkDefEmpId: keeper.id, fkDefEmpName: keeper.name })
  },
})
serveTo(seesDeals, newfunctionApi, {
  transferOwnerLog: ({ reqId, ...query }, w) => page(w.by('OwnerChange', 'contractId', reqId).toReversed(), query),
})

const contractsOf =
  (kind: 'RentAgreement' | 'RentContract', person: keyof Contract) =>
  (query: Record<string, any>, w: Parameters<typeof billsOf>[0]) =>
    page(w.by(kind, person, query.reqId).toReversed(), query, (contract) => described(w, contract))
serveTo(seesDeals, leaseApi, {
  getListOwnerContract: contractsOf('RentContract', 'fkOwnerId'),
  getListTenantAgreement: contractsOf('RentAgreement', 'fkTenantId'),
})
