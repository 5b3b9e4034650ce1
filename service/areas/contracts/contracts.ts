import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { billTypes, planBills, type Side, type Terms } from '../../../src/records/billPlan'
import { contractStates, roomSize, type ContractRoom, type ContractRow } from '../../../src/records/contract'
import { showAmount } from '../../../src/utils/money'
import { groupBy } from '../../../src/utils/groupBy'
import { onPage } from '../../kernel/kind'
import { reply, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { billRow } from '../../model/billRow'
import * as model from '../../model/contracts'
import { sides, settlementOf } from '../../model/contractBills'
import { renewalFault, roomFault } from '../../model/contractRooms'
import { end } from '../../model/endings'
import { leftOpen } from '../../model/doors'
import { letsRooms, seesDeals, teamOf } from '../../model/people'
import { correctable, depositOf } from '../../model/refunds'
import { ownedUntil, roomNames, shortName } from '../../model/rooms'
import { parties, upToDate } from './parties'

/** Contracts as the lists show them, those of one counterpart under its name. Pages count contracts, not groups. */
const groups = (side: Side, rows: string) => (query: Record<string, any>, w: World) => {
  const found = model.contracts(w, side, query)
  const name = (contract: Doc) => contract[`${sides[side].person}Name`]
  const shown = onPage(found, query).map((contract) => upToDate(w, side, contract))
  const cards = groupBy(shown, name).map((contracts) => ({
    name: name(contracts[0]!),
    [rows]: contracts.map((contract) => row(w, side, contract)),
  }))
  return reply(cards, { recordCount: found.length })
}

const row = (w: World, side: Side, contract: Doc): ContractRow => ({
  ...(contract as Doc & ContractRow),
  ...model.keeperOf(w, contract),
  houseNames: roomNames(w, contract.housingFormList),
  ...model.progress(w, side, contract),
})

/** Whether an ended contract is still to be settled, or to be settled anew. */
function unsettled(w: World, side: Side, contract: Doc) {
  const settlement = settlementOf(w, side, contract.id)
  return contract.status === contractStates.ended && (!settlement || correctable(settlement))
}

const detail = (side: Side) => (body: Record<string, any>, w: World) => {
  const contract = w.need(sides[side].kind, body.reqId)
  const bills = model.claiming(w, side, contract.id).map(({ doc }) => billRow(w, contract, doc))
  return {
    attachFormList: [],
    ...model.described(w, upToDate(w, side, contract)),
    depositPaid: depositOf(w, side, contract.id),
    adviceTag: unsettled(w, side, contract) ? 2 : 1,
    renewalFault: renewalFault(w, side, contract),
    doorsLeft: side === 'lease' && contract.status === contractStates.locked ? leftOpen(w, contract) : '',
    billFormList: bills,
  }
}

/** What the tenant has paid before is no surprise to whoever collects the deposit: on reserving, or on the lease that is renewed. */
function withPaid(w: World, reservation: unknown, renewed: string) {
  const earnest = Number(w.get('PredetermineHome', reservation)?.collectionMoney)
  const held = renewed && !settlementOf(w, 'lease', renewed) ? depositOf(w, 'lease', renewed) : 0
  const said =
    (earnest > 0 ? `，已收定金 ${showAmount(earnest)}` : '') +
    (held > 0 ? `，原合约押金 ${showAmount(held)} 结算后可抵扣` : '')
  return (bill: Record<string, any>) =>
    Number(bill.type) === billTypes.deposit ? { ...bill, billMemo: `${bill.billMemo}${said}` } : bill
}

/** Rooms that their owners may ask back before the lease is over. */
function ownersLeave(w: World, { endDate, housingFormList = [] }: Record<string, any>) {
  const early = (housingFormList as ContractRoom[]).flatMap(({ fkHousingId }) => {
    const room = w.get('RentHousing', fkHousingId)
    const last = room && ownedUntil(w, room)
    return last && last < endDate ? `${shortName(w, room)}的业主合约${last < w.today ? '已于' : '将于'}${last}到期` : []
  })
  return early.length ? `${early.join('，')}，早于本合约的结束日期` : ''
}

/** The bills that follow from a form's terms, as they would be saved. Nothing is stored. */
const plan = (side: Side) => (form: Record<string, any>, w: World) => {
  const terms = form as Terms
  model.checkTerm(terms)
  const bills = model.confirmed(w, side, form.id, planBills(side, terms, roomSize(form.housingFormList ?? [])))
  const reservation = model.reservationOf(form, w.get(sides[side].kind, form.id))
  const rooms = { ...form, housingFormList: form.housingFormList ?? [] }
  const warnings = [
    roomFault(w, sides[side].kind, rooms, [form.begDate, form.endDate], form.id),
    side === 'lease' && ownersLeave(w, form),
  ]
  return reply(bills.map(withPaid(w, reservation, form.reletAgreementId)), {
    notice: warnings.filter(Boolean).join('；'),
  })
}

/** The parties stand in it as their records are today, whatever the form has taken over from an older contract. */
const save = (side: Side) => (form: Record<string, any>, w: World) => ({
  id: model.save(w, side, { ...form, ...parties(w, side, form) }).id,
})

serveTo(seesDeals, leaseApi, {
  listRentAgreementNew: groups('lease', 'rentAgreementBaseModels'),
  getPageListRentContractNew: groups('owner', 'wxContractItems'),
  detailRentAgreement: detail('lease'),
  detailRentContract: detail('owner'),
})
serveTo(letsRooms, leaseApi, {
  createAgreenPrevBill: plan('lease'),
  createPrevBill: plan('owner'),
  addRentAgreement: ({ id: _, ...form }, w) => save('lease')(form, w),
  addRentContract: ({ id: _, ...form }, w) => save('owner')(form, w),
  updateRentAgreementBillAmount: (body, w) => model.adjust(w, 'lease', body.fkAgreementBillId, body),
  updateRentContractBillAmount: (body, w) => model.adjust(w, 'owner', body.fkContractBillId, body),
  deleteRentAgreement: ({ reqId }, w) => model.discard(w, 'lease', reqId),
  deleteRentContarct: ({ reqId }, w) => model.discard(w, 'owner', reqId),
  updateRentAgreementStatus: (body, w) => void end(w, 'lease', body.reqId, body),
  updateRentContractStatus: (body, w) => void end(w, 'owner', body.reqId, body),
})

serveTo(letsRooms, newfunctionApi, {
  editRentAgreement: save('lease'),
  editRentContract: save('owner'),
  editTreaty({ reqId, type }, w) {
    if (teamOf(w)?.fkUserId !== w.user.id) refuse('只有团队创建人可以解锁合约')
    model.unlock(w, Number(type) === 1 ? 'lease' : 'owner', reqId)
  },
})
