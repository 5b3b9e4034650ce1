import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Side } from '../../../src/records/billPlan'
import { contractStates, type ContractRoom, type ContractRow } from '../../../src/records/contract'
import { fewNames } from '../../../src/utils/common'
import { groupBy } from '../../../src/utils/groupBy'
import { inUse, page, rowsOnPage, show } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { billRow } from '../../model/billRow'
import { lastDay, settlementOf, sides } from '../../model/contractBills'
import { renewalFault } from '../../model/contractRooms'
import {
  adjustBill,
  billProgress,
  contracts,
  deleteDraft,
  describedContract,
  keeperNameFields,
  remainingBills,
  storeContract,
  unlockContract,
} from '../../model/contracts'
import { canBeCorrected } from '../../model/documents'
import { leaseEndWarning } from '../../model/doors'
import { dueAgain, endContract, revokeEnd } from '../../model/endings'
import { letsRooms, seesDeals, teamOf } from '../../model/people'
import { depositOf } from '../../model/refunds'
import { roomNames, roomsSharing, shortName, unendedContracts } from '../../model/rooms'
import type { Contract } from '../../model/stored'
import { partyFields, withCurrentParties } from './parties'

/** Lists contracts, grouped by counterpart. The size of a page counts contracts, not groups. */
const listByCounterpart = (side: Side, rows: string) => (query: Record<string, any>, w: World) => {
  const { kind, person } = sides[side]
  const byPerson = (some: readonly Contract[]) =>
    groupBy(some, (contract) => contract[`${person}Id`] || contract[`${person}Name`])
  // grouped before pages are cut, since each page would otherwise have a card of the same counterpart
  const found = byPerson(contracts(w, side, query)).flat()
  const shown = rowsOnPage(found, query).map(
    (contract) => show(kind, withCurrentParties(w, side, contract), w) as Contract,
  )
  const cards = byPerson(shown).map((contracts) => ({
    name: contracts[0]![`${person}Name`],
    [rows]: contracts.map((contract) => contractRow(w, side, contract)),
  }))
  return reply(cards, { recordCount: found.length })
}

const contractRow = (w: World, side: Side, contract: Contract): ContractRow => ({
  ...(contract as Contract & ContractRow),
  ...keeperNameFields(w, contract),
  houseNames: roomNames(w, contract.housingFormList),
  ...billProgress(w, side, contract),
})

/** Whether an ended contract has no settlement yet, or one that has to be submitted again. */
function needsSettlement(w: World, side: Side, contract: Contract) {
  const settlement = settlementOf(w, side, contract.id)
  return contract.status === contractStates.ended && (!settlement || canBeCorrected(settlement))
}

/** The tenants in an owner's rooms, each with the last day of the lease. */
function tenantsIn(w: World, { housingFormList }: Contract) {
  const takers = (housingFormList as ContractRoom[]).flatMap(({ fkHousingId }) =>
    roomsSharing(w, { id: String(fkHousingId) } as Doc),
  )
  return [...new Set(takers.map(({ room }) => room))]
    .flatMap((room) => unendedContracts(w, 'RentAgreement', room.id).map((lease) => ({ room, lease })))
    .filter(({ lease }) => lease.status === contractStates.locked && lastDay(lease) >= w.today)
    .map(({ room, lease }) => ({
      room: shortName(w, room),
      tenant: show('RentAgreement', lease, w).fkTenantName,
      until: lastDay(lease),
    }))
}

/**
 * A warning about the other lease of a tenant who changes rooms. It stays as it is when the former lease goes on, or the
 * draft of the next one is deleted.
 */
function moveWarning(w: World, { id, status, abortDate, replaceAgreementId }: Contract) {
  const rooms = ({ housingFormList }: Contract) => fewNames(housingFormList, (room) => roomNames(w, [room]), '间')
  if (status === contractStates.draft) {
    const former = w.get('RentAgreement', replaceAgreementId)
    return former?.abortDate
      ? `换房前的合约（${rooms(former)}，${former.abortDate}终止）不会随之恢复，租客仍住原房源的，请到该合约撤销终止。`
      : ''
  }
  const next = abortDate ? w.by('RentAgreement', 'replaceAgreementId', id) : []
  return next
    .filter((one) => one.status !== contractStates.ended)
    .map((one) => `换房合约（${rooms(one)}，${one.begDate} ~ ${one.endDate}）仍占用房源，不再换房的请将其删除或终止。`)
    .join('')
}

const contractDetail = (side: Side) => (body: Record<string, any>, w: World) => {
  const { kind, person } = sides[side]
  const contract = w.need(kind, body.reqId)
  const bills = remainingBills(w, side, contract.id).map(({ doc }) => billRow(w, contract, doc))
  const tel = w.find(contract[`${person}Id`])?.doc.tel
  return {
    ...describedContract(w, { attachFormList: [], ...withCurrentParties(w, side, contract) }),
    // staff call this number, so it isn't the signed one
    ...(tel && { [`${person}Tel`]: tel }),
    depositPaid: depositOf(w, side, contract.id),
    adviceTag: needsSettlement(w, side, contract) ? 2 : 1,
    renewalFault: renewalFault(w, side, contract),
    ...(contract.abortDate && { dueAgain: dueAgain(w, side, contract) }),
    doorsLeft: side === 'lease' && contract.status === contractStates.locked ? leaseEndWarning(w, contract) : '',
    ...(side === 'owner' ? { letOn: tenantsIn(w, contract) } : { moved: moveWarning(w, contract) }),
    billFormList: bills,
  }
}

/** Saves a contract with its parties' current data, since forms may copy older data from a former contract. */
const saveContract = (side: Side) => (form: Record<string, any>, w: World) => {
  const person = w.find(form[`${sides[side].person}Id`])?.doc
  if (person && !inUse(person)) refuse(`${person.name}已删除，请重新选择`)
  return { id: storeContract(w, side, { ...form, ...partyFields(w, side, form) }).id }
}

/** Ends a contract on a day, or revokes its end. */
const changeEnd = (side: Side) => (body: Record<string, any>, w: World) =>
  void (Number(body.status) === contractStates.locked
    ? revokeEnd(w, side, body.reqId)
    : endContract(w, side, body.reqId, body))

serveTo(seesDeals, leaseApi, {
  listRentAgreementNew: listByCounterpart('lease', 'rentAgreementBaseModels'),
  getPageListRentContractNew: listByCounterpart('owner', 'wxContractItems'),
  detailRentAgreement: contractDetail('lease'),
  detailRentContract: contractDetail('owner'),
})
serveTo(letsRooms, leaseApi, {
  /** Owner contracts without groups, of all or of one responsible member. */
  listRentContract: (query, w) =>
    page(contracts(w, 'owner', { ...query, fkDefEmpId: query.fkEnterpriseEmpId }), query, (contract) =>
      describedContract(w, contract),
    ),
  addRentAgreement: ({ id: _, ...form }, w) => saveContract('lease')(form, w),
  addRentContract: ({ id: _, ...form }, w) => saveContract('owner')(form, w),
  updateRentAgreementBillAmount: (body, w) => adjustBill(w, 'lease', body.fkAgreementBillId, body),
  updateRentContractBillAmount: (body, w) => adjustBill(w, 'owner', body.fkContractBillId, body),
  deleteRentAgreement: ({ reqId }, w) => deleteDraft(w, 'lease', reqId),
  deleteRentContarct: ({ reqId }, w) => deleteDraft(w, 'owner', reqId),
  updateRentAgreementStatus: changeEnd('lease'),
  updateRentContractStatus: changeEnd('owner'),
})

serveTo(letsRooms, newfunctionApi, {
  editRentAgreement: saveContract('lease'),
  editRentContract: saveContract('owner'),
  editTreaty({ reqId, type }, w) {
    if (teamOf(w)?.fkUserId !== w.user.id) refuse('只有团队创建者可以解锁合约')
    unlockContract(w, Number(type) === 1 ? 'lease' : 'owner', reqId)
  },
})
