/*
 * Works out who stands behind a room today and on which terms. The room's type decides which kind
 * of contract counts, `currentContract` chooses one of them, and both `letUntil` and `roomParties`
 * build on that choice. Nothing is stored, so the answers can change with `w.today`.
 */
import { rentOn, type Terms } from '../../../src/records/billPlan'
import { contractStates } from '../../../src/records/contract'
import { roomTypes } from '../../../src/records/room'
import { addDays, cycleWords } from '../../../src/records/term'
import { show } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { lastDay } from '../../model/contractBills'
import { seesPapers } from '../../model/people'
import { lastBegunContract, unendedContracts } from '../../model/rooms'
import type { Contract } from '../../model/stored'

export const isOwned = ({ type }: Doc) => type === roomTypes.owned
export const contractKind = (room: Doc) => (isOwned(room) ? 'RentContract' : 'RentAgreement')

/** The contract under which a room is used now; a signed one comes before a draft, and the running one before a renewal. */
export function currentContract(w: World, room: Doc): Contract | undefined {
  const all = unendedContracts(w, contractKind(room), room.id)
  // Both ends are inclusive: a contract whose last day is today still runs.
  const running = all.filter((contract) => contract.begDate <= w.today && lastDay(contract) >= w.today)
  // While a contract runs today, a signed one that begins later can't take its place.
  const signed = running.length
    ? running.find(({ status }) => status === contractStates.locked)
    : lastBegunContract(w, contractKind(room), room.id)
  return signed ?? all[0]
}

/** The last day on which a room is let, including leases that follow without a gap. */
export function letUntil(w: World, room: Doc): string {
  const now = currentContract(w, room)
  if (!now) return ''
  // The order by first day lets one pass follow a chain. If the current lease ends on 30 June, one
  // from 1 July extends it, but one from 2 July leaves a gap and doesn't.
  return unendedContracts(w, contractKind(room), room.id)
    .sort((a, b) => a.begDate.localeCompare(b.begDate))
    .reduce(
      (last, next) => (next.begDate <= addDays(last, 1) && lastDay(next) > last ? lastDay(next) : last),
      lastDay(now),
    )
}

/**
 * The contract's own name and phone stand in when the person's record is gone; an empty `tel` also
 * falls back. The identity number is sent only to those who may see papers.
 */
const partyWithTerms = (w: World, person: Doc | undefined, contract: Doc & Terms, name: string, phone?: string) => ({
  id: person?.id,
  name: person?.name ?? name,
  phone: person?.tel || phone,
  code: seesPapers(w) ? person?.idno : '',
  payType: cycleWords(contract),
  dosAmount: contract.deposit,
  amount: rentOn(w.today, contract),
  startTime: contract.begDate,
  endTime: lastDay(contract),
})

/** The tenant of a room, the client of its reservation, and the owner of an owner's room, which the company rents. */
export function roomParties(w: World, room: Doc) {
  const contract = currentContract(w, room) as (Doc & Terms) | undefined
  const owned = isOwned(room)
  const company = w.get('RentCompany', contract?.fkCompanyId)
  // A reservation can cover several rooms, so the room is looked up in its list.
  const reservation = w.by('PredetermineHome', 'status', 2).find(({ housingIds }) => housingIds.includes(room.id))
  return {
    agreementContractStatus: contract ? 1 : 0,
    agreementContractStatusDesc: contract ? '已签约' : '未签约',
    owner:
      contract && owned
        ? partyWithTerms(w, w.get('RentOwner', contract.fkOwnerId), contract, contract.fkOwnerName, contract.fkOwnerTel)
        : null,
    tenant: !contract
      ? null
      : owned
        ? partyWithTerms(w, company, contract, contract.fkCompanyName)
        : partyWithTerms(
            w,
            w.get('RentTenant', contract.fkTenantId),
            contract,
            contract.fkTenantName,
            contract.fkTenantTel,
          ),
    predetermine: reservation ? show('PredetermineHome', reservation, w) : null,
  }
}
