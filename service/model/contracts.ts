import type { Side } from '../../src/records/billPlan'
import { contractName, contractStates, deposits, roomSize, type ContractRoom } from '../../src/records/contract'
import { roomState } from '../../src/records/room'
import type { SettlementFeeLine } from '../../src/records/settlement'
import { addMonths } from '../../src/records/term'
import { amount, round, sum } from '../../src/utils/money'
import { given, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { states } from './approvals'
import { amounts, billKind, billOf } from './bills'
import { leaveDoors } from './doors'
import { boardDues } from './dues'
import { passOn } from './history'
import { forget } from './messages'
import { creditOf } from './payments'
import { tellHolders } from './people'
import { hasRoom, holders, roomNames, setRoomStatus, shortName } from './rooms'

/** Leases and owner contracts are one machine; this is what the sides call things. */
export const sides = {
  lease: {
    kind: 'RentAgreement',
    bill: 'RentAgreementBill',
    person: 'fkTenant',
    personType: 6,
    direction: 1,
    /** the subject under which a settlement gives the deposit back */
    refund: deposits.paid,
  },
  owner: {
    kind: 'RentContract',
    bill: 'RentContractBill',
    person: 'fkOwner',
    personType: 5,
    direction: 2,
    refund: deposits.received,
  },
} as const

/** What bills are for, by their type. A settlement is for several things at once. */
const subjects: Record<Side, Record<number, string>> = {
  lease: { 1: '押金收入', 2: '租金收入', 3: '物业费收入', 5: '其他收入', 6: '其他收入', 7: '逾期违约金' },
  owner: { 1: '押金支出', 2: '业主租金', 3: '物业费支出' },
}

const { draft, locked, ended } = contractStates

/** of a reservation */
const [waiting, usedUp] = [2, 3]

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
      // what was under way when the owner changed stays with the former one
      person: bill.person ?? {
        type: side.personType,
        id: contract[`${side.person}Id`],
        name: contract[`${side.person}Name`],
      },
      rooms: contract.housingFormList.map((room: ContractRoom) => room.fkHousingId),
      feeItemId: w.root.by('RentFeeItem', 'name', subjects[name as Side][bill.type])[0]?.id,
      counts: contract.status !== draft && !bill.waived && (bill.type !== 4 || bill.status === states.agreed),
    }
  }
  const page = ({ id, type }: Doc) =>
    type === 4
      ? `/pagesC/rentHouse/clearRent/detail?id=${id}&checkStatus=true&billType=${name === 'owner' ? 2 : 1}`
      : `/pagesB/rentContarct/billDetail?id=${id}`
  const freed = (bill: Doc, w: World) => {
    const contract = contractOf(bill, w)
    if (contract.status !== ended) return
    const settlement = settlementOf(w, name as Side, contract.id)
    const underWay = settlement && [states.pending, states.agreed].includes(settlement.status)
    const refund = (underWay && refundOf(name as Side, settlement)) || 0
    if (bill.type === 1 && refund > depositOf(w, name as Side, contract.id).raised) refuse('押金已结算，不能撤回')
    forgo(w, name as Side, contract)
  }
  billKind(side.bill, read, { page, master: contractOf, freed })
}

export const billsOf = (w: World, side: Side, contractId: string) => w.by(sides[side].bill, 'contractId', contractId)

/** A contract is settled once. */
export const settlementOf = (w: World, side: Side, contractId: string) =>
  billsOf(w, side, contractId).find(({ type }) => type === 4)

/** What a settlement gives back of the deposit; undefined where it says nothing of it. */
export const refundOf = (side: Side, { feeItemList }: Doc): number | undefined =>
  feeItemList.find((line: SettlementFeeLine) => line.fkFeeItemId === sides[side].refund)?.realAmount

/** What of a contract's deposit is under way or paid. */
export function depositOf(w: World, side: Side, contractId: string) {
  const bills = billsOf(w, side, contractId).filter(({ type }) => type === 1)
  const moved = bills.map(({ id }) => amounts(w, billOf(w, id)))
  return { raised: sum(moved.map(({ raised }) => raised)), paid: sum(moved.map(({ paid }) => paid)) }
}

/** Forms send back whole old records. What they may not change is taken from them nowhere. */
const notTerms =
  /^(id|status|statusDesc|createTime|billFormList|attachFormList|followList|adviceTag|depositPaid|replaceOwnerTag|roomsBefore|abort\w*|centum|finish|total|houseNames|houseSizes|doorsLeft|periodUnitDesc|fkEnterpriseEmp\w*|curEmp\w*|fkDefEmp\w*|renewalFault|was)$/
const terms = (form: object) => Object.fromEntries(Object.entries(form).filter(([key]) => !notTerms.test(key)))

/** A contract lets go of rooms: they are again what they were, unless others have come to hold them meanwhile. */
function release(w: World, side: Side, contract: Doc, rooms: ContractRoom[], reason: string) {
  if (side === 'owner') return
  const kept = w.by('PredetermineHome', 'status', waiting).flatMap(({ housingIds }) => housingIds ?? [])
  for (const { fkHousingId } of rooms) {
    const others = holders(w, sides[side].kind, fkHousingId).filter(({ id }) => id !== contract.id)
    leaveDoors(w, fkHousingId, contract)
    if (!others.length)
      setRoomStatus(w, fkHousingId, kept.includes(fkHousingId) ? roomState.reserved : roomState.vacant, reason)
    // the renewal of a lease is given up
    else if (contract.status === draft && others.every(({ id }) => id < contract.id))
      setRoomStatus(w, fkHousingId, contract.roomsBefore?.[fkHousingId] ?? roomState.let, reason)
  }
}

/** With what was returned on it; nobody has to correct that any more. */
function dropBill(w: World, side: Side, { id }: Doc) {
  for (const payment of w.by('Payment', 'billId', id)) w.remove('Payment', payment.id)
  w.remove(sides[side].bill, id)
}

/**
 * An ended contract claims nothing for the time after it, and no deposit once that is settled. What is under way or paid
 * on such bills stands, and nothing more.
 */
export function forgo(w: World, side: Side, { id, abortDate, abortDateRent, abortDateProperty }: Doc) {
  const settlement = settlementOf(w, side, id)
  const settled = settlement && refundOf(side, settlement) !== undefined
  const bills = billsOf(w, side, id).filter(({ type }) => type !== 4)
  const ownLater = ({ type, billDate }: Doc) =>
    billDate > ({ 2: abortDateRent, 3: abortDateProperty }[type as number] || abortDate)
  // what was to be paid in advance may be late already: its charge goes with it
  const isLater = (bill: Doc) => {
    const late = bills.find(({ id }) => id === bill.lateBillId)
    return ownLater(bill) || Boolean(bill.lateBillId && (!late || ownLater(late)))
  }
  for (const bill of bills) {
    const later = isLater(bill)
    if (!later && !(settled && bill.type === 1)) continue
    const { raised, open } = amounts(w, billOf(w, bill.id))
    if (raised && open > 0) w.put(sides[side].bill, bill.id, { totalAmountReal: raised })
    else if (!raised && later) dropBill(w, side, bill)
    else if (!raised) w.put(sides[side].bill, bill.id, { waived: true })
  }
}

/** What is stored of a planned bill; all else is computed from its payments. */
function billFields({ type, billName, periodNum, billDate, payDateCreate, billMemo, ...amounts }: Record<string, any>) {
  const totalAmountAble = round(amounts.totalAmountAble)
  const totalAmountReal = round(amounts.totalAmountReal ?? totalAmountAble)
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

/** where a contract names the one that it renews or replaces */
const links = ['reletAgreementId', 'replaceAgreementId', 'reletContractId']

/** Contracts that follow each other may hold the same rooms: those before this one, and those after it. */
function related(w: World, kind: string, form: Record<string, any>, id: unknown): string[] {
  const chain = (ids: unknown[], next: (id: string) => unknown[]) => {
    const found = new Set(ids.filter(given).map(String))
    for (const each of found) for (const other of next(each).filter(given)) found.add(String(other))
    return [...found]
  }
  return [
    ...chain(
      links.map((link) => form[link]),
      (earlier) => links.map((link) => w.get(kind, earlier)?.[link]),
    ),
    ...chain([id], (later) => links.flatMap((link) => w.by(kind, link, later).map((contract) => contract.id))),
  ]
}

/** Why a contract cannot have its rooms: another company lets them, or contracts hold them that are not related. */
function roomFault(w: World, kind: 'RentAgreement' | 'RentContract', form: Record<string, any>, id?: unknown) {
  const others = related(w, kind, form, id)
  for (const { fkHousingId, fkHousingName } of form.housingFormList as ContractRoom[]) {
    if (kind === 'RentAgreement' && w.get('RentHousing', fkHousingId)?.fkCompanyId !== String(form.fkCompanyId))
      return `房源${fkHousingName}不属于出租方`
    const other = holders(w, kind, fkHousingId).find((holder) => !others.includes(holder.id))
    if (other) return `房源${fkHousingName}已在其他合约中（${other.name}）`
  }
}

/** Why a contract cannot be renewed: it has been already, or its rooms went to others after its end. */
export const renewalFault = (w: World, side: Side, { id, housingFormList, fkCompanyId }: Doc) =>
  roomFault(w, sides[side].kind, { housingFormList, fkCompanyId, [links[0]!]: id })

/** Five years in which rent, property fees and other fees are paid by the day. */
const mostBills = 6000

/** Stores a new contract, or the changed terms of a draft, together with the bills that the user has confirmed. */
export function save(w: World, side: Side, form: Record<string, any>): Doc {
  const { kind, bill, person } = sides[side]
  const before = given(form.id) ? w.need(kind, form.id) : undefined
  if (before && before.status !== draft) refuse('合约已锁定，不能修改')
  const planned: Record<string, any>[] = form.billFormList ?? []
  const rooms = ((form.housingFormList ?? []) as ContractRoom[]).map((room) => {
    const known = w.need('RentHousing', room.fkHousingId, '房源不存在或已删除')
    return { ...room, fkHousingId: known.id, fkHousingName: shortName(w, known) }
  })
  if (!planned.length) refuse('请先生成账单')
  if (planned.length > mostBills) refuse('账单过多，请缩短合约期限')
  if (!rooms.length) refuse('请选择合约房源')
  if (!(form.begDate <= form.endDate)) refuse('结束日期不能小于开始日期')
  const fault = roomFault(w, kind, { ...form, housingFormList: rooms }, before?.id)
  if (fault) refuse(fault)
  // only the first lease comes from the reservation that later ones still name
  const fkPredId = before ? before.fkPredId : links.some((link) => given(form[link])) ? '' : form.fkPredId
  if (!before && given(fkPredId)) {
    if (w.need('PredetermineHome', fkPredId, '预定不存在或已删除').status !== waiting) refuse('该预定已失效')
    w.put('PredetermineHome', fkPredId, { status: usedUp })
  }
  const name = contractName(form[`${person}Name`])
  const taken = rooms.filter(({ fkHousingId }) => !before || !hasRoom(before.housingFormList, fkHousingId))
  const were = taken.map(({ fkHousingId }) => [fkHousingId, w.need('RentHousing', fkHousingId).agreementStatus])
  const roomsBefore = { ...before?.roomsBefore, ...Object.fromEntries(were) }
  const fields = { ...terms(form), housingFormList: rooms, roomsBefore, name, fkPredId }
  if (before) {
    const left = before.housingFormList.filter((room: ContractRoom) => !hasRoom(rooms, room.fkHousingId))
    release(w, side, before, left, '修改出租合约')
    for (const old of billsOf(w, side, before.id)) dropBill(w, side, old)
  }
  const contract = before
    ? w.put(kind, before.id, fields)
    : w.add(kind, { ...fields, status: draft, fkDefEmpId: w.member?.id, fkDefEmpName: w.member?.name })
  for (const one of planned) w.add(bill, { contractId: contract.id, ...billFields(one) })
  if (side === 'lease')
    for (const { fkHousingId } of taken) setRoomStatus(w, fkHousingId, roomState.let, '签订出租合约')
  if (!before)
    tellHolders(w, '批量锁定', {
      header: '合约待锁定',
      message: `${name}（${roomNames(w, rooms)}）已提交，请核对后锁定`,
      fkBillId: contract.id,
      sourceUrl: `/pagesB/batch/batchLock?dataType=${side === 'owner' ? 100 : 101}`,
    })
  return contract
}

/** Sets the confirmed amount of a draft's bill. */
export function adjust(w: World, side: Side, id: unknown, { totalAmountReal, totalMemo }: Record<string, any>) {
  const bill = billOf(w, id)
  const real = amount(totalAmountReal)
  if (w.need(sides[side].kind, bill.masterId).status !== draft) refuse('合约已锁定，不能调整账单')
  if (!(Number(real) >= 0)) refuse('请填写确认金额')
  w.put(bill.kind, bill.doc.id, { totalAmountReal: round(real), totalMemo })
}

/** Nobody has to pay it. What a settlement comes to is corrected where it is approved. */
export function waive(w: World, side: Side, id: unknown) {
  const bill = billOf(w, w.need(sides[side].bill, id).id)
  if (bill.doc.type === 4) refuse(`结算账单不能${side === 'lease' ? '免收' : '免付'}`)
  if (amounts(w, bill).raised) refuse(`该账单已发起${bill.direction === 1 ? '收款，不能免收' : '付款，不能免付'}`)
  w.put(bill.kind, bill.doc.id, { waived: true })
}

/**
 * The settlement of the lease before this one, if it was in the tenant's favour, pays bills here: nobody who stays on or
 * moves within the house has to bring the deposit twice.
 */
export function creditFor(w: World, lease: Doc) {
  const before = lease.replaceAgreementId || lease.reletAgreementId
  const settlement = settlementOf(w, 'lease', before)
  const deductionAmount = creditOf(w, settlement?.id, sides.lease.direction)
  return deductionAmount > 0
    ? { hasDeduction: 1, deductionBillId: settlement!.id, deductionAmount }
    : { hasDeduction: 0 }
}

/** From now on its bills are collected or paid. */
export function lock(w: World, side: Side, id: unknown) {
  const contract = w.need(sides[side].kind, id)
  if (contract.status !== draft) refuse('合约已锁定，请刷新后重试')
  forget(w, contract.id)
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
  if (reservation) w.put('PredetermineHome', reservation.id, { status: waiting })
  release(w, side, contract, contract.housingFormList, '删除出租合约')
  for (const bill of billsOf(w, side, contract.id)) dropBill(w, side, bill)
  forget(w, contract.id)
  w.remove(kind, contract.id)
}

/** Another company has it from today on, or another keeper. What a draft said before was never agreed on. */
export const handOver = (w: World, kind: string, id: unknown, fields: Record<string, unknown>) =>
  w.need(kind, id).status === draft ? w.put(kind, id, fields) : passOn(w, kind, id, fields)

/** From then on nothing is due for the time after it. Ending an ended contract changes nothing. */
export function end(w: World, side: Side, id: unknown, dates: Record<string, any>) {
  const { kind } = sides[side]
  const contract = w.need(kind, id)
  if (contract.status === ended) return contract
  if (contract.status !== locked) refuse('合约未锁定，不能终止')
  if (!given(dates.abortDate)) refuse('请选择终止日期')
  const { abortDate, abortDateRent, abortDateProperty, memo, img } = dates
  const changes = { abortDate, abortDateRent, abortDateProperty, abortMemo: memo, abortImg: img }
  const over = w.put(kind, contract.id, { ...changes, status: ended, ...(side === 'owner' && { adviceTag: 2 }) })
  forgo(w, side, over)
  release(w, side, over, over.housingFormList, '合约终止')
  return over
}

const { compare } = new Intl.Collator('zh')

/** The contracts that a query asks for, those of one counterpart together. */
export function contracts(w: World, side: Side, query: Record<string, any>): Doc[] {
  const { kind, person, direction } = sides[side]
  const text = searchText(query)
  const room = query.fkHousingId || query.homeId
  const soon = addMonths(w.today, Number(query.daysPre) || 0)
  const ending = String(query.conStatus) === '1' || given(query.daysPre)
  const owing =
    Number(query.shouldIn) === 1 && new Set(boardDues(w, direction, query.timeFlag).map(({ masterId }) => masterId))
  const name = (contract: Doc) => String(contract[`${person}Name`] ?? '')
  const is = (contract: Doc, key: string) => !given(query[key]) || String(contract[key]) === String(query[key])
  return w
    .all(kind)
    .filter((contract) => is(contract, 'status') && is(contract, 'fkCompanyId'))
    .filter(({ endDate }) => !ending || endDate <= soon)
    .filter(({ id }) => !owing || owing.has(id))
    .filter(({ housingFormList }) => !given(room) || hasRoom(housingFormList, room))
    .filter(
      (contract) =>
        !text || `${name(contract)} ${roomNames(w, contract.housingFormList)} ${contract.name}`.includes(text),
    )
    .sort((a, b) => compare(name(a), name(b)) || (a.createTime < b.createTime ? 1 : -1))
}

const words: Record<number, string> = { [draft]: '待锁定', [locked]: '已锁定', [ended]: '已终止' }

/** What pages want to know of a contract besides its terms. */
export const described = (w: World, contract: Doc) => ({
  ...contract,
  // they are called as they are today
  housingFormList: (contract.housingFormList as ContractRoom[]).map((room) => ({
    ...room,
    fkHousingName: roomNames(w, [room]),
  })),
  statusDesc: words[contract.status],
  houseNames: roomNames(w, contract.housingFormList),
  houseSizes: roomSize(contract.housingFormList),
  periodUnitDesc: contract.unitName,
  fkEnterpriseEmpName: contract.fkDefEmpName,
})

/** How many of a contract's bills are done with. */
export function progress(w: World, side: Side, contract: Doc) {
  const all = billsOf(w, side, contract.id)
  const finish = all.map(({ id }) => billOf(w, id)).filter((bill) => amounts(w, bill).paid >= bill.real).length
  return { finish, total: all.length, centum: all.length ? Math.round((finish / all.length) * 100) : 0 }
}
