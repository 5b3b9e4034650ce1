import type { Side } from '../../src/records/billPlan'
import { contractStates, roomNames, type ContractRoom } from '../../src/records/contract'
import { addMonths } from '../../src/records/term'
import { given, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { states } from './approvals'
import { amounts, billKind, billOf } from './bills'
import { creditOf } from './payments'
import { hasRoom, held, setRoomStatus } from './rooms'

/** Leases and owner contracts are one machine; this is what the sides call things. */
export const sides = {
  lease: { kind: 'RentAgreement', bill: 'RentAgreementBill', person: 'fkTenant', personType: 6, direction: 1 },
  owner: { kind: 'RentContract', bill: 'RentContractBill', person: 'fkOwner', personType: 5, direction: 2 },
} as const

/** What bills are for, by their type. A settlement is for several things at once. */
const subjects: Record<Side, Record<number, string>> = {
  lease: { 1: '押金收入', 2: '租金收入', 3: '物业费收入', 5: '其他收入', 6: '其他收入', 7: '逾期违约金' },
  owner: { 1: '押金支出', 2: '业主租金', 3: '物业费支出' },
}

const { draft, locked, ended } = contractStates

/** of a room, and of a reservation of rooms */
const vacant = 0
const reserved = 2
const usedUp = 3

for (const [name, side] of Object.entries(sides)) {
  const contractOf = (bill: Doc, w: World) => w.need(side.kind, bill.contractId)
  const read = (bill: Doc, w: World) => {
    const contract = contractOf(bill, w)
    return {
      // a settlement in the counterpart's favour turns the direction of money
      direction: bill.direction ?? side.direction,
      real: bill.waived ? 0 : bill.totalAmountReal,
      due: bill.payDateCreate,
      masterId: contract.id,
      companyId: contract.fkCompanyId,
      person: { type: side.personType, id: contract[`${side.person}Id`], name: contract[`${side.person}Name`] },
      rooms: contract.housingFormList.map((room: ContractRoom) => room.fkHousingId),
      feeItemId: w.root.by('RentFeeItem', 'name', subjects[name as Side][bill.type])[0]?.id,
      counts: contract.status !== draft && !bill.waived && (bill.type !== 4 || bill.status === states.agreed),
    }
  }
  billKind(side.bill, read, contractOf)
}

export const billsOf = (w: World, side: Side, contractId: string) => w.by(sides[side].bill, 'contractId', contractId)

/** Forms send back whole old records. What they may not change is taken from them nowhere. */
const notTerms =
  /^(id|status|statusDesc|createTime|billFormList|attachFormList|followList|adviceTag|replaceOwnerTag|abort\w*|centum|finish|total|houseNames|curEmp\w*|fkDefEmp\w*)$/
const terms = (form: object) => Object.fromEntries(Object.entries(form).filter(([key]) => !notTerms.test(key)))

/** Rooms are vacant again, unless a contract that follows holds them. */
function release(w: World, side: Side, { id }: Doc, rooms: ContractRoom[], reason: string, status = vacant) {
  if (side === 'owner') return
  for (const { fkHousingId } of rooms)
    if (!held(w, sides[side].kind, fkHousingId, [id])) setRoomStatus(w, fkHousingId, status, reason)
}

/** With what was returned on it; nobody has to correct that any more. */
function dropBill(w: World, side: Side, { id }: Doc) {
  for (const payment of w.by('Payment', 'billId', id)) w.remove('Payment', payment.id)
  w.remove(sides[side].bill, id)
}

/** What is stored of a planned bill; all else is computed from its payments. */
function billFields({ type, billName, periodNum, billDate, payDateCreate, billMemo, ...amounts }: Record<string, any>) {
  const totalAmountAble = Number(amounts.totalAmountAble) || 0
  const totalAmountReal = Number(amounts.totalAmountReal ?? totalAmountAble) || 0
  if (totalAmountAble < 0 || totalAmountReal < 0) refuse('账单金额不能小于0')
  return {
    type: Number(type),
    billName,
    billDate,
    payDateCreate,
    billMemo,
    periodNum: Number(periodNum) || 0,
    totalAmountAble,
    totalAmountReal,
  }
}

/** Stores a new contract, or the changed terms of a draft, together with the bills that the user has confirmed. */
export function save(w: World, side: Side, form: Record<string, any>): Doc {
  const { kind, bill, person } = sides[side]
  const before = given(form.id) ? w.need(kind, form.id) : undefined
  if (before && before.status !== draft) refuse('合约已锁定，不能修改')
  const planned: Record<string, any>[] = form.billFormList ?? []
  const rooms: ContractRoom[] = form.housingFormList ?? []
  if (!planned.length) refuse('请先生成账单')
  if (!rooms.length) refuse('请选择合约房源')
  if (!(form.begDate <= form.endDate)) refuse('结束日期不能小于开始日期')
  // a renewal begins while the old contract still runs
  const follows = [form.reletAgreementId, form.replaceAgreementId, form.reletContractId].filter(given)
  for (const room of rooms) {
    w.need('RentHousing', room.fkHousingId, '房源不存在或已删除')
    if (held(w, kind, room.fkHousingId, [before?.id, ...follows])) refuse(`房源${room.fkHousingName}已在其他合约中`)
  }
  // only the first lease comes from the reservation that later ones still name
  const fkPredId = before ? before.fkPredId : follows.length ? '' : form.fkPredId
  if (!before && given(fkPredId)) {
    if (w.need('PredetermineHome', fkPredId, '预定不存在或已删除').status !== reserved) refuse('该预定已失效')
    w.put('PredetermineHome', fkPredId, { status: usedUp })
  }
  const name = form.name || `${form[`${person}Name`]}的合约`
  const fields = { ...terms(form), housingFormList: rooms, name, fkPredId }
  if (before) {
    const left = before.housingFormList.filter((room: ContractRoom) => !hasRoom(rooms, room.fkHousingId))
    release(w, side, before, left, '修改出租合约')
    for (const old of billsOf(w, side, before.id)) dropBill(w, side, old)
  }
  const contract = before
    ? w.put(kind, before.id, fields)
    : w.add(kind, { ...fields, status: draft, fkDefEmpId: w.member?.id, fkDefEmpName: w.member?.name })
  for (const one of planned) w.add(bill, { contractId: contract.id, ...billFields(one) })
  if (side === 'lease') for (const room of rooms) setRoomStatus(w, room.fkHousingId, 1, '签订出租合约')
  return contract
}

/** Sets the confirmed amount of a draft's bill. */
export function adjust(w: World, side: Side, id: unknown, { totalAmountReal, totalMemo }: Record<string, any>) {
  const bill = billOf(w, id)
  const real = Number(totalAmountReal)
  if (w.need(sides[side].kind, bill.masterId).status !== draft) refuse('合约已锁定，不能调整账单')
  if (!(real >= 0)) refuse('请填写确认金额')
  w.put(bill.kind, bill.doc.id, { totalAmountReal: real, totalMemo })
}

/** After a change of rooms the settlement of the old lease, if it was in the tenant's favour, pays bills of the new one. */
export function creditFor(w: World, lease: Doc) {
  const settlement = billsOf(w, 'lease', lease.replaceAgreementId).find(({ type }) => type === 4)
  const deductionAmount = creditOf(w, settlement?.id, sides.lease.direction)
  return deductionAmount > 0
    ? { hasDeduction: 1, deductionBillId: settlement!.id, deductionAmount }
    : { hasDeduction: 0 }
}

/** From now on its bills are collected or paid. */
export function lock(w: World, side: Side, id: unknown) {
  const contract = w.need(sides[side].kind, id)
  if (contract.status !== draft) refuse('合约已锁定，请刷新后重试')
  return w.put(sides[side].kind, contract.id, { status: locked })
}

export function unlock(w: World, side: Side, id: unknown) {
  const contract = w.need(sides[side].kind, id)
  if (contract.status !== locked) refuse('合约未锁定，请刷新后重试')
  if (w.by('Payment', 'masterId', contract.id).some(({ stage }) => stage !== 'returned'))
    refuse('合约账单已发起收付款，不能解锁')
  return w.put(sides[side].kind, contract.id, { status: draft })
}

export function discard(w: World, side: Side, id: unknown) {
  const { kind } = sides[side]
  const contract = w.need(kind, id)
  if (contract.status !== draft) refuse('只能删除草稿状态的合约')
  const reservation = w.get('PredetermineHome', contract.fkPredId)
  if (reservation) w.put('PredetermineHome', reservation.id, { status: reserved })
  release(w, side, contract, contract.housingFormList, '删除出租合约', reservation ? reserved : vacant)
  for (const bill of billsOf(w, side, contract.id)) dropBill(w, side, bill)
  w.remove(kind, contract.id)
}

/** Bills after the end that nothing has been registered on fall away. Ending an ended contract changes nothing. */
export function end(w: World, side: Side, id: unknown, dates: Record<string, any>) {
  const { kind } = sides[side]
  const contract = w.need(kind, id)
  if (contract.status === ended) return contract
  if (contract.status !== locked) refuse('合约未锁定，不能终止')
  if (!given(dates.abortDate)) refuse('请选择终止日期')
  for (const later of billsOf(w, side, contract.id)) {
    const last = { 2: dates.abortDateRent, 3: dates.abortDateProperty }[later.type as number] || dates.abortDate
    const untouched = !w.by('Payment', 'billId', later.id).length
    if (later.billDate > last && untouched) dropBill(w, side, later)
  }
  release(w, side, contract, contract.housingFormList, '合约终止')
  const { abortDate, abortDateRent, abortDateProperty, memo, img } = dates
  const changes = { abortDate, abortDateRent, abortDateProperty, abortMemo: memo, abortImg: img }
  return w.put(kind, contract.id, { ...changes, status: ended, ...(side === 'owner' && { adviceTag: 2 }) })
}

const { compare } = new Intl.Collator('zh')

/** The contracts that a query asks for, those of one counterpart together. */
export function contracts(w: World, side: Side, query: Record<string, any>): Doc[] {
  const { kind, person } = sides[side]
  const text = searchText(query)
  const room = query.fkHousingId || query.homeId
  const soon = addMonths(w.today, Number(query.daysPre) || 0)
  const name = (contract: Doc) => String(contract[`${person}Name`] ?? '')
  const is = (contract: Doc, key: string) => !given(query[key]) || String(contract[key]) === String(query[key])
  return w
    .all(kind)
    .filter((contract) => is(contract, 'status') && is(contract, 'fkCompanyId'))
    .filter(({ endDate }) => String(query.conStatus) !== '1' || endDate <= soon)
    .filter(({ housingFormList }) => !given(room) || hasRoom(housingFormList, room))
    .filter((contract) => `${name(contract)} ${roomNames(contract.housingFormList)} ${contract.name}`.includes(text))
    .sort((a, b) => compare(name(a), name(b)) || (a.createTime < b.createTime ? 1 : -1))
}

/** How many of a contract's bills are done with. */
export function progress(w: World, side: Side, contract: Doc) {
  const all = billsOf(w, side, contract.id)
  const finish = all.map(({ id }) => billOf(w, id)).filter((bill) => amounts(w, bill).paid >= bill.real).length
  return { finish, total: all.length, centum: all.length ? Math.round((finish / all.length) * 100) : 0 }
}
