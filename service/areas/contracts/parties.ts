import type { Side } from '../../../src/records/billPlan'
import {
  companyFields,
  contractName,
  contractStates,
  ownerFields,
  tenantFields,
  type ContractRoom,
} from '../../../src/records/contract'
import type { RentTenant } from '../../../src/records/tenant'
import type { Amount } from '../../../src/utils/money'
import { isGiven } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { formerContractFields, sides } from '../../model/contractBills'
import { lockContract, ownFormerLease } from '../../model/contracts'
import { leaseStartWarning, tellDeviceKeepers } from '../../model/doors'
import { roomAddress, roomName } from '../../model/rooms'
import type { Contract } from '../../model/stored'
import { ownerRow } from './people'

/**
 * The current data of a contract's parties, which it stores. Forms that were opened from a room may lack the company:
 * then it is the room's.
 */
export function partyFields(
  w: World,
  side: Side,
  { fkCompanyId, fkOwnerId, fkTenantId, housingFormList }: Record<string, any>,
) {
  const room = w.get('RentHousing', housingFormList?.[0]?.fkHousingId)
  const company = w.get('RentCompany', isGiven(fkCompanyId) ? fkCompanyId : room?.fkCompanyId)
  const owner = side === 'owner' && w.get('RentOwner', fkOwnerId)
  const tenant = side === 'lease' && w.get('RentTenant', fkTenantId)
  const person = owner || tenant
  return {
    ...(person && { name: contractName(person.name) }),
    ...(company && companyFields(company)),
    ...(owner && ownerFields(ownerRow(owner))),
    ...(tenant && tenantFields(tenant as Doc & RentTenant)),
  }
}

/** A draft with the current data of its parties, or another contract with that of the day on which it was locked. */
export const withCurrentParties = (w: World, side: Side, contract: Contract): Contract =>
  contract.status === contractStates.draft ? { ...contract, ...partyFields(w, side, contract) } : contract

/** The data of a party in a written contract; empty for a template. */
export function partyOf(contract: Record<string, any>, prefix = '') {
  const fieldText = (field: string): string => contract[prefix + field] ?? ''
  return {
    name: fieldText('Name'),
    paper: fieldText('Idname') || (fieldText('Code') && '统一社会信用代码'),
    number: fieldText('Idno') || fieldText('Code'),
    tel: fieldText('Tel'),
    address: fieldText('Address'),
    account: [fieldText('AccountName'), fieldText('BankName'), fieldText('BankNo')],
  }
}
export type Party = ReturnType<typeof partyOf>

/** The earnest money of a contract's reservation. */
function earnestOf(w: World, { fkPredId }: Contract) {
  const reservation = w.get('PredetermineHome', fkPredId)
  if (!reservation || !(Number(reservation.collectionMoney) > 0)) return
  return { amount: reservation.collectionMoney as Amount, day: reservation.collectionTime as string }
}

/**
 * The parties, rooms and earnest money of a written contract, stored when it is signed, since their records change. So
 * is whether it renews or replaces another tenant's lease: contracts that were signed without that keep their wording.
 */
function currentDeal(w: World, side: Side, contract: Contract) {
  const now = withCurrentParties(w, side, contract)
  const earnest = earnestOf(w, contract)
  const isDraft = contract.status === contractStates.draft
  const follows = formerContractFields.some((link) => isGiven(contract[link]))
  const otherTenant = side === 'lease' && isDraft && follows && !ownFormerLease(w, now)
  return {
    company: partyOf(now, 'fkCompany'),
    person: partyOf(now, sides[side].person),
    rooms: (contract.housingFormList as ContractRoom[]).map(({ fkHousingId, fkHousingName, fkHousingSize }) => {
      const room = w.get('RentHousing', fkHousingId)
      const name: string = room ? roomName(w, room) : fkHousingName
      return { name, size: String(fkHousingSize ?? ''), address: room ? roomAddress(w, room) : '' }
    }),
    ...(earnest && { earnest }),
    ...(otherTenant && { otherTenant }),
  }
}
export type Deal = ReturnType<typeof currentDeal>

/** Locks contracts, and stores the data that was signed. */
export function lockContracts(w: World, side: Side, ids: readonly string[]) {
  const drafts = ids.map((id) => w.need(sides[side].kind, id))
  // computed before the first one is locked, since after each change the residents of all rooms would be computed again
  const open = drafts.map((draft) => (side === 'lease' ? leaseStartWarning(w, draft) : ''))
  for (const [index, draft] of drafts.entries()) {
    tellDeviceKeepers(w, withCurrentParties(w, side, draft), '已锁定', open[index]!)
    lockContract(w, side, draft.id)
    w.put(sides[side].kind, draft.id, partyFields(w, side, draft))
    w.add('Signing', { contractId: draft.id, ...currentDeal(w, side, draft) })
  }
}

/** The parties and rooms as signed; for a draft the current ones. */
export const dealOf = (w: World, side: Side, contract: Contract): Deal =>
  ((contract.status !== contractStates.draft && w.by('Signing', 'contractId', contract.id).at(-1)) as
    Deal | undefined) || currentDeal(w, side, contract)
