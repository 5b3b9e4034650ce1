import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Side } from '../../../src/records/billPlan'
import { contractStates, type ContractRoom, type ContractRow } from '../../../src/records/contract'
import { firstOf } from '../../../src/utils/common'
import { groupBy } from '../../../src/utils/groupBy'
import { inUse, onPage, show } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { correctable } from '../../model/approvals'
import { billRow } from '../../model/billRow'
import * as model from '../../model/contracts'
import { lastDay, sides, settlementOf } from '../../model/contractBills'
import { renewalFault } from '../../model/contractRooms'
import { dueAgain, end, goOn } from '../../model/endings'
import { leftOpen } from '../../model/doors'
import { letsRooms, seesDeals, teamOf } from '../../model/people'
import { depositOf } from '../../model/refunds'
import { holders, roomNames, shortName, takersOf } from '../../model/rooms'
import type { Contract } from '../../model/stored'
import { parties, upToDate } from './parties'

/** Lists contracts, grouped by counterpart. The size of a page counts contracts, not groups. */
const groups = (side: Side, rows: string) => (query: Record<string, any>, w: World) => {
  const found = model.contracts(w, side, query)
  const { kind, person } = sides[side]
  const shown = onPage(found, query).map((contract) => show(kind, upToDate(w, side, contract), w) as Contract)
  const cards = groupBy(shown, (contract) => contract[`${person}Id`] || contract[`${person}Name`]).map((contracts) => ({
    name: contracts[0]![`${person}Name`],
    [rows]: contracts.map((contract) => row(w, side, contract)),
  }))
  return reply(cards, { recordCount: found.length })
}

const row = (w: World, side: Side, contract: Contract): ContractRow => ({
  ...(contract as Contract & ContractRow),
  ...model.keeperOf(w, contract),
  houseNames: roomNames(w, contract.housingFormList),
  ...model.progress(w, side, contract),
})

/** Whether an ended contract has no settlement yet, or one that has to be submitted again. */
function unsettled(w: World, side: Side, contract: Contract) {
  const settlement = settlementOf(w, side, contract.id)
  return contract.status === contractStates.ended && (!settlement || correctable(settlement))
}

/** The tenants in an owner's rooms, each with the last day of the lease. */
function letOn(w: World, { housingFormList }: Contract) {
  const takers = (housingFormList as ContractRoom[]).flatMap(({ fkHousingId }) =>
    takersOf(w, { id: String(fkHousingId) } as Doc),
  )
  return [...new Set(takers.map(({ room }) => room))]
    .flatMap((room) => holders(w, 'RentAgreement', room.id).map((lease) => ({ room, lease })))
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
function moved(w: World, { id, status, abortDate, replaceAgreementId }: Contract) {
  const rooms = ({ housingFormList }: Contract) => firstOf(housingFormList, (room) => roomNames(w, [room]), '间')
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

const detail = (side: Side) => (body: Record<string, any>, w: World) => {
  const { kind, person } = sides[side]
  const contract = w.need(kind, body.reqId)
  const bills = model.claiming(w, side, contract.id).map(({ doc }) => billRow(w, contract, doc))
  const tel = w.find(contract[`${person}Id`])?.doc.tel
  return {
    ...model.described(w, { attachFormList: [], ...upToDate(w, side, contract) }),
    // staff call this number, so it isn't the signed one
    ...(tel && { [`${person}Tel`]: tel }),
    depositPaid: depositOf(w, side, contract.id),
    adviceTag: unsettled(w, side, contract) ? 2 : 1,
    renewalFault: renewalFault(w, side, contract),
    ...(contract.abortDate && { dueAgain: dueAgain(w, side, contract) }),
    doorsLeft: side === 'lease' && contract.status === contractStates.locked ? leftOpen(w, contract) : '',
    ...(side === 'owner' ? { letOn: letOn(w, contract) } : { moved: moved(w, contract) }),
    billFormList: bills,
  }
}

/** Saves a contract with its parties' current data, since forms may copy older data from a former contract. */
const save = (side: Side) => (form: Record<string, any>, w: World) => {
  const person = w.find(form[`${sides[side].person}Id`])?.doc
  if (person && !inUse(person)) refuse(`${person.name}已删除，请重新选择`)
  return { id: model.save(w, side, { ...form, ...parties(w, side, form) }).id }
}

/** Ends a contract on a day, or revokes its end. */
const change = (side: Side) => (body: Record<string, any>, w: World) =>
  void (Number(body.status) === contractStates.locked ? goOn(w, side, body.reqId) : end(w, side, body.reqId, body))

serveTo(seesDeals, leaseApi, {
  listRentAgreementNew: groups('lease', 'rentAgreementBaseModels'),
  getPageListRentContractNew: groups('owner', 'wxContractItems'),
  detailRentAgreement: detail('lease'),
  detailRentContract: detail('owner'),
})
serveTo(letsRooms, leaseApi, {
  addRentAgreement: ({ id: _, ...form }, w) => save('lease')(form, w),
  addRentContract: ({ id: _, ...form }, w) => save('owner')(form, w),
  updateRentAgreementBillAmount: (body, w) => model.adjust(w, 'lease', body.fkAgreementBillId, body),
  updateRentContractBillAmount: (body, w) => model.adjust(w, 'owner', body.fkContractBillId, body),
  deleteRentAgreement: ({ reqId }, w) => model.discard(w, 'lease', reqId),
  deleteRentContarct: ({ reqId }, w) => model.discard(w, 'owner', reqId),
  updateRentAgreementStatus: change('lease'),
  updateRentContractStatus: change('owner'),
})

serveTo(letsRooms, newfunctionApi, {
  editRentAgreement: save('lease'),
  editRentContract: save('owner'),
  editTreaty({ reqId, type }, w) {
    if (teamOf(w)?.fkUserId !== w.user.id) refuse('只有团队创建者可以解锁合约')
    model.unlock(w, Number(type) === 1 ? 'lease' : 'owner', reqId)
  },
})
