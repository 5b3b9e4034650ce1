import { billTypes, type Side, type Terms } from '../../src/records/billPlan'
import { contractName, contractStates, totalRoomSize, type ContractRoom } from '../../src/records/contract'
import { reservationStates } from '../../src/records/reservation'
import { roomStates } from '../../src/records/room'
import { addDays, addTermMonths, isDay } from '../../src/records/term'
import { fewNames, getDiffDays } from '../../src/utils/common'
import { validAmount, decimal, minus, round, showAmount, sum } from '../../src/utils/money'
import { inUse, isFound, isGiven, declareKind, pick, searchText, show } from '../kernel/kind'
import { checkRevision } from '../kernel/overtaken'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { hasSameTenantNow } from './access'
import { amounts, billOf, reopenedAmount } from './bills'
import {
  billsOf,
  clearReopenedAmounts,
  formerContractFields,
  lastDay,
  owedBeforeWaiver,
  settlementOf,
  sides,
} from './contractBills'
import { releaseRooms, reservedFault, restoreRoomOwners, roomFault, setRoomOwners } from './contractRooms'
import { confidentialFields, contractFormFields } from './contractTerms'
import { noteDecision } from './decisionNews'
import { boardDues } from './dues'
import { asCreated, changeFromToday } from './history'
import { deleteMessages, tellHolders } from './messages'
import { checkOpenAmounts, settlementCredit } from './payments'
import { seesPapers } from './people'
import { returnsDeletedPayment } from './refunds'
import { hasRoom, lettingStatus, roomNames, setRoomStatus, shortName } from './rooms'
import type { Contract, ContractBill } from './stored'
import { nextSettlementKey, reassignDecisions } from './takenBack'
import './owedAmounts'

const { draft, locked, ended } = contractStates

const { open: openState, signed: signedState } = reservationStates

for (const { kind: name, person } of Object.values(sides))
  declareKind(name, {
    closed: [[...confidentialFields, 'attachFormList'], seesPapers],
    // named after its counterpart, whose current name `show` has filled in
    view: (contract) => ({ name: contractName(contract[`${person}Name`]) }),
  })

/** Deletes a bill with its returned payments, which need no correction any more. */
export function deleteBill(w: World, side: Side, { id, type, contractId }: ContractBill) {
  for (const payment of w.by('Payment', 'billId', id)) w.remove('Payment', payment.id)
  if (type === billTypes.settlement) reassignDecisions(w, id, nextSettlementKey(contractId))
  w.remove(sides[side].bill, id)
}

/** The stored fields of a planned bill; all others are computed from its payments. */
function billFields({ type, billName, periodNum, billDate, payDateCreate, billMemo, ...amounts }: Record<string, any>) {
  const totalAmountAble = round(amounts.totalAmountAble)
  const totalAmountReal = round(amounts.totalAmountReal ?? totalAmountAble)
  if (totalAmountAble < 0 || totalAmountReal < 0) refuse('账单金额不能小于0')
  return {
    type: Number(type),
    billName,
    billDate,
    payDateCreate: payDateCreate || billDate,
    billMemo,
    periodNum: Number(periodNum) || 0,
    totalAmountAble,
    totalAmountReal,
    ...(amounts.totalMemo && { totalMemo: amounts.totalMemo }),
  }
}

/**
 * The terms that have a single bill each, whose confirmed amount is the agreed one: the deposit, a one-off fee and a
 * rent that is paid at once.
 */
function singleBillTypes(side: Side, { periodUnit, periodVal }: Record<string, any>) {
  const paidAtOnce = side === 'lease' && Number(periodUnit) === 0 && Number(periodVal) === 0
  return {
    deposit: billTypes.deposit,
    commAmount: billTypes.once,
    ...(paidAtOnce && { priceIssue: billTypes.rent }),
  }
}

/**
 * Keeps the amounts and notes that users have entered on a draft's bills, for all bills that the new plan leaves
 * unchanged. `form` has the new terms.
 */
export function withConfirmedAmounts(
  w: World,
  side: Side,
  form: Record<string, any>,
  planned: readonly Record<string, any>[],
): Record<string, any>[] {
  const keyOf = ({ type, periodNum, billDate, totalAmountAble }: Record<string, any>) =>
    [type, periodNum, billDate, round(totalAmountAble)].join()
  const single: number[] = Object.values(singleBillTypes(side, form))
  const changed = billsOf(w, side, String(form.id))
    .filter((bill) => bill.totalMemo || bill.totalAmountReal !== bill.totalAmountAble)
    // the terms already contain the confirmed amount of these, and so does the new plan
    .map((bill) => (single.includes(bill.type) ? { ...bill, totalAmountAble: bill.totalAmountReal } : bill))
  const known = new Map(changed.map((bill) => [keyOf(bill), bill]))
  return planned.map((bill) => {
    const before =
      round(bill.totalAmountReal ?? bill.totalAmountAble) === round(bill.totalAmountAble) && known.get(keyOf(bill))
    return before ? { ...bill, totalAmountReal: before.totalAmountReal, totalMemo: before.totalMemo } : bill
  })
}

/**
 * The bills of a draft whose adjusted amount is lost, because the new plan has changed them. Amounts that are terms
 * themselves aren't listed, since the form shows them.
 */
export function lostAmounts(w: World, side: Side, before: Doc, planned: readonly Record<string, any>[]) {
  const single: number[] = Object.values(singleBillTypes(side, before))
  const stays = ({ type, billDate, totalAmountReal }: ContractBill) =>
    planned.some((one) => one.type === type && one.billDate === billDate && one.totalAmountReal === totalAmountReal)
  return billsOf(w, side, before.id)
    .filter((bill) => bill.totalAmountReal !== bill.totalAmountAble && !single.includes(bill.type) && !stays(bill))
    .map(({ billDate, billName, totalAmountReal }) => `${billDate}${billName}${showAmount(totalAmountReal)}元`)
    .join('、')
}

/** See `singleBillTypes`. */
function correctedTerms(side: Side, contract: Record<string, any>, bills: readonly Record<string, any>[]) {
  const corrections = Object.entries(singleBillTypes(side, contract)).flatMap(([field, type]) => {
    const bill = bills.find((one) => Number(one.type) === type)
    const real = bill && round(bill.totalAmountReal ?? bill.totalAmountAble)
    return real === undefined || real === round(contract[field]) ? [] : [[field, String(real)]]
  })
  return Object.fromEntries(corrections)
}

/** The reservation of a lease. Renewals and moves, which still name it, have none. */
export const reservationOf = (form: Record<string, any>, before?: Doc) =>
  before ? before.fkPredId : formerContractFields.some((link) => isGiven(form[link])) ? '' : form.fkPredId

const newRooms = (rooms: ContractRoom[], before?: Doc) =>
  rooms.filter(({ fkHousingId }) => !before || !hasRoom(before.housingFormList, fkHousingId))

/**
 * Returns a message if the rooms of a form are taken: occupied in its term, or reserved. Reservations of rooms that the
 * contract already had don't count.
 */
export function takenFault(w: World, side: Side, form: Record<string, any>, before?: Doc) {
  // without `abortDate`, since the form of a renewal still has that of the former contract
  const fault = roomFault(w, sides[side].kind, form, [form.begDate, form.endDate], before?.id)
  const rooms = side === 'lease' ? newRooms(form.housingFormList, before) : []
  return fault ?? reservedFault(w, rooms, reservationOf(form, before))
}

/** enough for five years of daily rent, property and other fees */
const mostBills = 6000
/** The limit for bills times rooms, since lists divide each bill over the rooms. */
const mostBillParts = 200_000

/** The longest legal term in years. Contracts that were stored with a longer one can still be corrected. */
const mostYears = 20

/**
 * Checks a contract's dates. Long terms are refused, since bills are planned day by day. `before` is the contract that
 * is changed.
 */
export function checkTerm({ begDate, endDate, begDateAfterDayNum, periodUnit }: Terms, before?: Doc) {
  if (!isDay(begDate) || !isDay(endDate) || endDate < begDate) refuse('结束日期不能小于开始日期')
  const exceeds = (from: string, to: string, years: number) => !(to <= addTermMonths(from, 12 * years))
  const years = before && exceeds(before.begDate, before.endDate, mostYears) ? 50 : mostYears
  // the rent may begin on another day than the contract
  const rentFrom = addDays(begDate, Number(begDateAfterDayNum) || 0)
  const days = Math.max(...[begDate, rentFrom].map((day) => getDiffDays(day, endDate) ?? NaN))
  if (!(days <= 366 * years) || exceeds(begDate, endDate, years)) refuse(`合约期限不能超过${years}年`)
  // with daily rent, each day has its own bills
  if (Number(periodUnit) === 2 && days > 366 * 5) refuse('按日付租的合约期限不能超过5年')
}

/** When the tenant of a running lease is corrected, the former tenant's keys stay valid, unless they have left. */
function formerTenantFields({ today }: World, { fkTenantId }: Record<string, any>, before?: Doc) {
  const isOther = before?.fkTenantId && before.fkTenantId !== fkTenantId && before.begDate <= today
  const hasLeft = before?.housingFormList.every((room: ContractRoom) => before.vacated?.[room.fkHousingId])
  return isOther && !hasLeft ? { formerTenants: [...(before.formerTenants ?? []), before.fkTenantId] } : {}
}

/** What was agreed with the tenant of a draft, and when they left, for the rooms that stay theirs. */
function keptRoomFields({ fkTenantId, housingFormList }: Record<string, any>, before?: Doc) {
  const isTheirs = before?.fkTenantId === fkTenantId
  const left = (noted: object = {}) =>
    Object.fromEntries(Object.entries(noted).filter(([room]) => isTheirs && hasRoom(housingFormList, room)))
  return before?.roomsLeft && { roomsLeft: left(before.roomsLeft), vacated: left(before.vacated) }
}

const namedRooms = (w: World, rooms: ContractRoom[] = []) =>
  rooms.map((room) => {
    const known = w.need('RentHousing', room.fkHousingId, '房源不存在或已删除')
    return { ...room, fkHousingId: known.id, fkHousingName: shortName(w, known) }
  })

function checkPlan(bills: readonly Record<string, any>[], rooms: readonly ContractRoom[]) {
  if (!bills.length || bills.some((one) => !one.payDateCreate && !one.billDate)) refuse('请先生成账单')
  if (bills.length > mostBills) refuse('账单过多，请缩短合约期限')
  if (!rooms.length) refuse('请选择合约房源')
  if (new Set(rooms.map(({ fkHousingId }) => fkHousingId)).size < rooms.length) refuse('同一房源不能重复选择')
  if (bills.length * rooms.length > mostBillParts) refuse('账单过多，请减少房源或缩短合约期限')
}

function useReservation(w: World, reservation: unknown) {
  if (!isGiven(reservation)) return
  if (w.need('PredetermineHome', reservation, '预定不存在或已删除').status !== openState) refuse('该预定已失效')
  w.put('PredetermineHome', reservation, { status: signedState })
}

/** The stored fields of a form, without its rooms and bills. */
const storedFields = (w: World, side: Side, form: Record<string, any>, before?: Doc) => ({
  ...pick(form, contractFormFields),
  ...correctedTerms(side, form, form.billFormList),
  name: contractName(form[`${sides[side].person}Name`]),
  // reports count contracts by the day of signing, and bills by that of payment
  signDate: form.signDate || before?.signDate || w.today,
  fkPredId: reservationOf(form, before),
  remindedWith: '',
  ...formerTenantFields(w, form, before),
  ...keptRoomFields(form, before),
})

/**
 * Returns the bills of a draft if its changed terms claim the same from the same counterpart. They then stay, with late
 * charges and waivers.
 */
function sameBills(w: World, side: Side, form: Record<string, any>, before: Doc) {
  const counterpart = `${sides[side].person}Id`
  const claimed = ({ type, periodNum, billDate, payDateCreate, totalAmountReal }: Record<string, any>) =>
    [type, periodNum, billDate, payDateCreate, totalAmountReal].join()
  const sent = form.billFormList.map((one: Doc) => claimed(billFields(one)))
  const single: number[] = Object.values(singleBillTypes(side, before))
  // a new plan has no bill for a deposit or fee that was adjusted to 0
  const isLeftOut = (bill: ContractBill) =>
    !bill.totalAmountReal && single.includes(bill.type) && !sent.includes(claimed(bill))
  const planned = billsOf(w, side, before.id).filter((bill) => bill.type !== billTypes.late && !isLeftOut(bill))
  const isSame =
    form[counterpart] === before[counterpart] &&
    (['configDelayDay', 'delayAmount'] as const).every((term) => decimal(form[term]).eq(decimal(before[term]))) &&
    planned.map(claimed).join(';') === sent.join(';')
  return isSame ? planned : undefined
}

/**
 * Hands on the decisions about payments on the former bills of an owner's draft, since their money may have left: to the
 * new bill of the same type in that month, or else the one before.
 */
function reassignFormerDecisions(w: World, former: readonly ContractBill[], bills: readonly ContractBill[]) {
  const month = ({ billDate }: ContractBill) => billDate.slice(0, 7)
  for (const old of former) {
    if (!w.by('Decision', 'docId', old.id).length) continue
    const alike = bills.filter(({ type }) => type === old.type)
    const next = alike.findLast((bill) => month(bill) <= month(old)) ?? alike[0]
    if (next) reassignDecisions(w, old.id, next.id)
  }
}

/** Stores a new contract, or the changed terms of a draft, with the bills that the user has confirmed. */
export function storeContract(w: World, side: Side, sent: Record<string, any>): Contract {
  const { kind, bill } = sides[side]
  const before = isGiven(sent.id) ? w.need(kind, sent.id) : undefined
  if (before && before.status !== draft) refuse('合约已锁定，请团队创建者解锁后修改')
  const billFormList = withConfirmedAmounts(w, side, sent, sent.billFormList ?? [])
  const housingFormList = namedRooms(w, sent.housingFormList)
  const form: Record<string, any> = { ...sent, billFormList, housingFormList }
  checkPlan(billFormList, housingFormList)
  checkTerm(form as Terms, before)
  const fault = takenFault(w, side, form, before)
  if (!before) {
    useReservation(w, reservationOf(form))
    // a form whose reservation was moved has to take over the new rooms, so it isn't refused for the former ones
    checkRevision(sent, w.root.store.changes)
  }
  if (fault) refuse(fault)

  const taken = newRooms(housingFormList, before)
  const were = taken.map(({ fkHousingId }) => [fkHousingId, w.need('RentHousing', fkHousingId).agreementStatus])
  const roomsBefore = { ...before?.roomsBefore, ...Object.fromEntries(were) }
  const kept = before && sameBills(w, side, form, before)
  // the days of grace of new bills begin no earlier than the next locking
  const lockDate = kept ? before.lockDate : ''
  const fields = { ...storedFields(w, side, form, before), housingFormList, roomsBefore, lockDate }
  if (before) {
    const left = before.housingFormList.filter((room: ContractRoom) => !hasRoom(housingFormList, room.fkHousingId))
    releaseRooms(w, side, before, left, '修改出租合约')
  }
  const former = before && !kept ? billsOf(w, side, before.id) : []
  for (const old of former) deleteBill(w, side, old)
  const contract = before
    ? w.put(kind, before.id, fields)
    : w.add(kind, { ...fields, status: draft, fkDefEmpId: w.member?.id, fkDefEmpName: w.member?.name })
  for (const [index, one] of billFormList.entries())
    if (kept) w.put(bill, kept[index]!.id, billFields(one))
    else w.add(bill, { contractId: contract.id, ...billFields(one) })
  if (side === 'owner') reassignFormerDecisions(w, former, billsOf(w, side, contract.id))
  if (side === 'lease') {
    // the lease may leave out rooms of its reservation
    const reserved = before ? [] : (w.get('PredetermineHome', contract.fkPredId)?.housingIds ?? [])
    const rooms = new Set<string>([...housingFormList.map(({ fkHousingId }) => fkHousingId), ...reserved])
    for (const room of rooms) setRoomStatus(w, room, lettingStatus(w, room), '签订出租合约')
  }
  if (!before) askToLock(w, side, [contract], '已提交，请核对后锁定')
  return contract
}

/**
 * Sends one reminder for several drafts. It is stored with the first in the list, and deleted when that one is locked
 * or deleted.
 */
function askToLock(w: World, side: Side, contracts: readonly Contract[], why: string) {
  for (const { id } of contracts) deleteMessages(w, id)
  const { id, name, housingFormList } = show(sides[side].kind, contracts[0]!, w) as Contract
  const rooms = fewNames(housingFormList, (room) => roomNames(w, [room]), '间')
  const others = contracts.length > 1 ? `等${contracts.length}份合约` : ''
  tellHolders(w, '批量锁定', {
    header: '合约待锁定',
    message: `${name}（${rooms}）${others}${why}`,
    fkBillId: id,
    sourceUrl: `/pagesB/batch/batchLock?dataType=${side === 'owner' ? 100 : 101}`,
  })
}

/** Reminds of drafts on their first day, since a contract that isn't locked collects and pays nothing. */
export function remindToLock(w: World) {
  for (const side of ['lease', 'owner'] as const) {
    const { kind } = sides[side]
    const forgotten = w
      .by(kind, 'status', draft)
      .filter(({ begDate, remindedWith }) => begDate <= w.today && w.get(kind, remindedWith)?.status !== draft)
    if (!forgotten.length) continue
    askToLock(w, side, forgotten, `已开始，锁定后才能${side === 'lease' ? '收' : '付'}款`)
    for (const { id } of forgotten) w.put(kind, id, { remindedWith: forgotten[0]!.id })
  }
}

/** Sets the confirmed amount of a draft's bill. */
export function adjustBill(w: World, side: Side, id: unknown, { totalAmountReal, totalMemo }: Record<string, any>) {
  const bill = billOf(w, id)
  const real = validAmount(totalAmountReal)
  const contract = w.need(sides[side].kind, bill.masterId)
  if (contract.status !== draft) refuse('合约已锁定，请团队创建者解锁后调整账单')
  if (!(Number(real) >= 0)) refuse('请填写确认金额')
  const now = { totalAmountReal: round(real), totalMemo, waived: false, restWaived: 0, waivedOf: undefined }
  const adjusted = w.put(sides[side].bill, bill.doc.id, now)
  const terms = correctedTerms(side, contract, [adjusted])
  if (Object.keys(terms).length) w.put(sides[side].kind, contract.id, terms)
}

/** Waives the open amount of a bill, if it still is what the user has `seen`, and notes who did it. */
export function waiveBill(w: World, side: Side, id: unknown, seen?: unknown) {
  const { bill: kind } = sides[side]
  const stored = w.need(kind, id)
  const open = () => amounts(w, billOf(w, stored.id)).open
  const before = open()
  checkOpenAmounts(w, [[id, seen]])
  const again = reopenedAmount(w, kind, stored.id)
  storeWaiver(w, side, stored, again)
  if (w.need(kind, id).revision === stored.revision) return
  const amount = minus(before, open())
  const did = side === 'lease' ? '免收款' : '免付款'
  const memo = `${showAmount(amount)}元${again ? '（不再重新登记）' : ''}`
  noteDecision(w, { docId: stored.id, status: 3, desk: 'waive', amount, did, memo })
}

/**
 * Gives up the amount that is awaited `again`, or else waives what is open. Settlements can't be waived; their amount is
 * corrected in their approval.
 */
function storeWaiver(w: World, side: Side, stored: ContractBill, again: number) {
  const { kind, bill: billKind } = sides[side]
  const { type, reopened, restWaived, waivedOf = [], lateTo = '' } = stored
  if (type === billTypes.settlement) refuse(`结算账单不能${side === 'lease' ? '免收' : '免付'}`)
  if (returnsDeletedPayment(w, side, stored))
    refuse(
      side === 'lease'
        ? '结算账单还要退还这笔收款，不能免收。如从未收到，请管理员删除已付结算款的流水，再更正结算账单'
        : '结算账单还要收回这笔付款，不能免付。如从未付出，请管理员删除已收结算款的流水，再更正结算账单',
    )
  if (reopened) w.put(billKind, stored.id, { reopened: 0 })
  if (again) return
  const bill = billOf(w, stored.id)
  const { raised, open } = amounts(w, bill)
  const isForDays = type !== billTypes.late && type !== billTypes.deposit
  // only the open rest is waived: payments stay, a late charge stops growing, and an early end may still be revoked
  if (raised || (isForDays && 'totalAmountAgreed' in bill.doc)) {
    if (open <= 0) refuse(`该账单已没有可免${bill.direction === 1 ? '收' : '付'}的金额`)
    const { amount: claimed } = owedBeforeWaiver(side, w.need(kind, bill.masterId), stored)
    return void w.put(billKind, stored.id, {
      restWaived: sum([restWaived ?? 0, open]),
      ...(isForDays && { waivedOf: [...waivedOf, { amount: open, claimed }] }),
      ...(lateTo > w.today && { lateTo: w.today }),
    })
  }
  // a late charge's amount is stored nowhere else
  const { totalAmountAble, totalAmountReal, billMemo } = bill.doc
  w.put(billKind, stored.id, {
    waived: true,
    ...(type === billTypes.late && { totalAmountAble, totalAmountReal, billMemo }),
  })
}

/**
 * The lease that this one renews or replaces, if both have the same tenant. A renewal may have another one, who gets
 * nothing of what the former tenant has paid.
 */
export function ownFormerLease(w: World, lease: Record<string, any>) {
  const before = w.get('RentAgreement', lease.replaceAgreementId || lease.reletAgreementId)
  return before && hasSameTenantNow(w, lease, before) ? before : undefined
}

/**
 * A credit from the settlement of a former lease of the tenant, the last one with any, which can pay bills of this
 * lease: tenants who renew or move don't pay the deposit twice.
 */
export function formerLeaseCredit(w: World, lease: Contract): Credit {
  const before = ownFormerLease(w, lease)
  // former leases have smaller ids, so a wrong link can't lead in a circle
  if (!before || before.id >= lease.id) return { hasDeduction: 0 }
  const settlement = settlementOf(w, 'lease', before.id)
  const deductionAmount = settlementCredit(w, settlement?.id, sides.lease.direction)
  return deductionAmount > 0
    ? { hasDeduction: 1, deductionBillId: settlement!.id, deductionAmount }
    : formerLeaseCredit(w, before)
}
interface Credit {
  hasDeduction: 0 | 1
  deductionBillId?: string
  deductionAmount?: number
}

/** Locks a draft, whose bills are collected or paid from now on. */
export function lockContract(w: World, side: Side, id: unknown) {
  const contract = w.need(sides[side].kind, id)
  if (contract.status !== draft) refuse('合约已锁定，无需重复操作')
  deleteMessages(w, contract.id)
  const sold = side === 'owner' && setRoomOwners(w, contract)
  return w.put(sides[side].kind, contract.id, { status: locked, lockDate: contract.lockDate || w.today, ...sold })
}

export function unlockContract(w: World, side: Side, id: unknown) {
  const contract = w.need(sides[side].kind, id)
  if (contract.status !== locked) refuse('合约未锁定，请刷新查看')
  // a settlement's credit that was used for the next contract counts, too, but not what it pays of this one's bills
  if (billsOf(w, side, contract.id).some((doc) => amounts(w, { doc, real: 0 }).raised))
    refuse('合约账单已发起收付款，不能解锁；未入账的请先撤回，已入账的请管理员删除流水')
  // without its early end it lasts for the whole term again
  const fault = roomFault(w, sides[side].kind, contract, [contract.begDate, contract.endDate], contract.id)
  if (fault) refuse(fault)
  const settlement = settlementOf(w, side, contract.id)
  if (settlement) deleteBill(w, side, settlement)
  clearReopenedAmounts(w, side, contract.id)
  deleteMessages(w, `${contract.id} 已锁定`)
  restoreRoomOwners(w, contract)
  const begun = contract.begDate <= w.today ? (contract.housingFormList as ContractRoom[]) : []
  const unlockedOn = Object.fromEntries(begun.map(({ fkHousingId }) => [fkHousingId, w.today]))
  // if it was locked today, no bill can be late yet, and the days of grace begin with the next locking
  const lockDate = contract.lockDate === w.today ? '' : contract.lockDate
  const fields = { status: draft, lockDate, unlockedOn, remindedWith: '', ownersBefore: undefined, ...noEarlyEnd }
  return w.put(sides[side].kind, contract.id, fields)
}

/** Reopens the reservation of a draft, without the rooms that somebody else has reserved or rented since. */
function reopenReservation(w: World, { id, fkPredId, housingFormList }: Contract) {
  const reservation = w.get('PredetermineHome', fkPredId)
  if (!reservation) return
  const rooms: string[] = reservation.housingIds
  const isLeftOut = (room: string) => !hasRoom(housingFormList, room)
  const isFree = (room: string) => {
    const status = lettingStatus(w, room, id)
    const isTaken = status === roomStates.reserved || (isLeftOut(room) && status === roomStates.let)
    return !isTaken && inUse(w.need('RentHousing', room))
  }
  w.put('PredetermineHome', reservation.id, { status: openState, housingIds: rooms.filter(isFree) })
  for (const room of rooms.filter(isLeftOut)) setRoomStatus(w, room, lettingStatus(w, room), '删除出租合约')
}

export function deleteDraft(w: World, side: Side, id: unknown) {
  const { kind } = sides[side]
  const contract = w.need(kind, id)
  if (contract.status !== draft) refuse('只能删除草稿，已锁定的合约请终止')
  reopenReservation(w, contract)
  releaseRooms(w, side, contract, contract.housingFormList, '删除出租合约')
  for (const bill of billsOf(w, side, contract.id)) deleteBill(w, side, bill)
  deleteMessages(w, contract.id)
  w.remove(kind, contract.id)
}

export const noEarlyEnd = {
  abortDate: '',
  abortDateRent: '',
  abortDateProperty: '',
  abortMemo: '',
  abortImg: '',
  abortTime: '',
}

/** Gives a contract to another company or keeper from today on. Drafts have no history. */
export const handOverContract = (w: World, kind: string, id: unknown, fields: Record<string, unknown>) =>
  w.need(kind, id).status === draft ? w.put(kind, id, fields) : changeFromToday(w, kind, id, fields)

const { compare: compareNames } = new Intl.Collator('zh')

/** The end that lists show: a lease that ran out may be ended later, when its tenant leaves. */
const shownEnd = ({ abortDate, endDate }: Contract): string => abortDate || endDate

/**
 * The contracts that match a query, by the name of their counterpart. Ended ones begin with the last to end, and those
 * that end soon with the next.
 */
export function contracts(w: World, side: Side, query: Record<string, any>): Contract[] {
  const { kind, person, direction } = sides[side]
  const text = searchText(query)
  const room = query.fkHousingId || query.homeId
  const soon = addTermMonths(w.today, Number(query.daysPre) || 0)
  const ending = String(query.conStatus) === '1' || isGiven(query.daysPre)
  const byEnd = String(query.status) === String(ended) ? -1 : Number(ending)
  const owing =
    Number(query.shouldIn) === 1 && new Set(boardDues(w, direction, query.timeFlag).map(({ masterId }) => masterId))
  // the current name, which may have been corrected since the contract was signed
  const withName = (contract: Contract) => ({
    contract,
    name: String(w.find(contract[`${person}Id`])?.doc.name ?? contract[`${person}Name`] ?? ''),
  })
  const searchedTexts = ({ contract, name }: ReturnType<typeof withName>) => {
    const rooms = roomNames(w, contract.housingFormList)
    // the signed name, too, since the paper has it
    return [`${name} ${rooms} ${contractName(name)}`, `${contract[`${person}Name`] ?? ''} ${rooms}`]
  }
  const matches = (contract: Contract, key: keyof Contract) =>
    !isGiven(query[key]) || String(contract[key]) === String(query[key])
  return w
    .all(kind)
    .filter((contract) => (['status', 'fkCompanyId', 'fkDefEmpId'] as const).every((key) => matches(contract, key)))
    .filter((contract) => !ending || lastDay(contract) <= soon)
    .filter(({ id }) => !owing || owing.has(id))
    .filter(({ housingFormList }) => !isGiven(room) || hasRoom(housingFormList, room))
    .map(withName)
    .filter((one) => !text || isFound(searchedTexts(one), text))
    .sort(
      (a, b) =>
        (byEnd && byEnd * shownEnd(a.contract).localeCompare(shownEnd(b.contract))) ||
        compareNames(a.name, b.name) ||
        (a.contract.createTime < b.contract.createTime ? 1 : -1),
    )
    .map(({ contract }) => contract)
}

const contractStateNames: Record<number, string> = { [draft]: '待锁定', [locked]: '已锁定', [ended]: '已终止' }

/** The responsible member, by their current name. */
export function keeperNameFields(w: World, { fkDefEmpId, fkDefEmpName }: Contract) {
  const name = w.get('EnterpriseEmp', fkDefEmpId)?.name ?? fkDefEmpName
  return { fkDefEmpName: name, fkEnterpriseEmpName: name }
}

/** The current area of a room, which forms take over. Deleted rooms have none. */
function sizeNow(w: World, { fkHousingId }: ContractRoom): ContractRoom['houseSize'] {
  const room = w.get('RentHousing', fkHousingId)
  return room && inUse(room) ? room.houseSize : undefined
}

/** A contract with its computed fields. */
export const describedContract = (w: World, contract: Contract) => ({
  // the current names of parties, rooms and members
  ...show(w.find(contract.id)!.kind, contract, w),
  housingFormList: contract.housingFormList.map((room) => ({
    ...room,
    fkHousingName: roomNames(w, [room]),
    houseSize: sizeNow(w, room),
  })),
  statusDesc: contractStateNames[contract.status],
  houseNames: roomNames(w, contract.housingFormList),
  houseSizes: totalRoomSize(contract.housingFormList),
  // a rent that is paid at once has no unit, and without any the app shows it as monthly
  periodUnitDesc: contract.unitName || (String(contract.periodUnit) === '0' ? '期' : ''),
  ...keeperNameFields(w, contract),
})

/** A contract in lists that name the member who signed it, not today's responsible one. */
export const contractWithSigner = (w: World, contract: Contract) => ({
  ...describedContract(w, contract),
  ...keeperNameFields(w, asCreated(contract)),
})

/** A contract's bills without those that its early end has reduced to 0. */
export const remainingBills = (w: World, side: Side, contractId: string) =>
  billsOf(w, side, contractId)
    .map(({ id }) => billOf(w, id))
    .filter(({ doc, real, waived }) => real > 0 || waived || !('totalAmountAgreed' in doc))

/** The number of a contract's paid bills, of all, and the percentage. */
export function billProgress(w: World, side: Side, contract: Contract) {
  const all = remainingBills(w, side, contract.id)
  const finish = all.filter((bill) => amounts(w, bill).paid >= bill.real).length
  return { finish, total: all.length, centum: all.length ? Math.round((finish / all.length) * 100) : 0 }
}
