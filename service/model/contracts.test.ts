// @vitest-environment node
import { beforeEach, describe, expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { planBills } from '../../src/records/billPlan'
import type { ContractRoom } from '../../src/records/contract'
import { roomState } from '../../src/records/room'
import { openService, type TestService } from '../../tests/service'
import type { Doc } from '../kernel/store'
import { decide } from './approvals'
import { amounts, billOf } from './bills'
import { adjust, billsOf, discard, end, lock, save, sides, unlock, waive } from './contracts'
import { cancel, erase, move, raise } from './payments'
import { selectRooms, setRoomStatus, shortName } from './rooms'
import { resettle, settle } from './settlements'

let service: TestService
let w: TestService['w']
let ask: TestService['ask']
let does: TestService['does']
beforeEach(async () => {
  service = await openService()
  ;({ w, ask, does } = service)
})
const room = (lease: Doc) => w.get('RentHousing', lease.housingFormList[0].fkHousingId)!

/** The form of a stored lease, as a page sends it back. */
const formOf = (id: string) => ask(leaseApi.detailRentAgreement, { reqId: id })
/** The same on a room that nobody has. */
function freeLease() {
  const [room] = selectRooms(w, { type: 2, agreementStatus: roomState.vacant })
  const rooms = [{ id: room!.id, fkHousingId: room!.id, fkHousingName: room!.houseNo, fkHousingSize: 100 }]
  return { ...formOf(service.id('lease.main')), housingFormList: rooms, fkPredId: '' }
}
const draftOf = (form: object) => does(() => save(w, 'lease', { ...form, id: '' }))

test('a room is let once; leaving or deleting a draft frees it, and a reservation is open again', () => {
  const form = formOf(service.id('lease.draft'))
  expect(() => draftOf(form)).toThrow('已在其他合约中')
  const [kept, ...left] = form.housingFormList
  does(() => save(w, 'lease', { ...form, housingFormList: [kept] }))
  expect(w.get('RentHousing', left[0].fkHousingId)).toMatchObject({ agreementStatus: 0, vacantSince: '2026-12-22' })

  const housingIds = left.map((room: ContractRoom) => room.fkHousingId)
  const reservation = does(() => w.add('PredetermineHome', { status: 2, housingIds })).id
  const lease = draftOf({ ...form, housingFormList: left, fkPredId: reservation })
  expect([room(lease).agreementStatus, w.get('PredetermineHome', reservation)?.status]).toEqual([1, 3])
  const renewal = draftOf({ ...formOf(lease.id), reletAgreementId: lease.id })
  expect(() => draftOf({ ...formOf(lease.id), reletAgreementId: lease.id })).toThrow('已在其他合约中')
  does(() => discard(w, 'lease', renewal.id))
  expect([room(lease).agreementStatus, w.get('PredetermineHome', reservation)?.status]).toEqual([1, 3])
  does(() => discard(w, 'lease', lease.id))
  expect([room(lease).agreementStatus, w.get('PredetermineHome', reservation)?.status]).toEqual([2, 2])
})

test('a renewed lease can be corrected, and each renewed again, but none twice', () => {
  const { id } = draftOf({ ...freeLease(), reletAgreementId: '' })
  const renew = (reletAgreementId: string) => draftOf({ ...formOf(id), reletAgreementId })
  const second = renew(id)
  const third = renew(second.id)
  for (const each of [id, second.id, third.id]) does(() => save(w, 'lease', formOf(each)))
  expect(() => renew(id)).toThrow('已在其他合约中')
  expect(() => renew(second.id)).toThrow('已在其他合约中')
})

test('a lease that has ended is not renewed once another company lets its rooms', () => {
  const { id, housingFormList } = draftOf({ ...freeLease(), reletAgreementId: '' })
  does(() => lock(w, 'lease', id))
  does(() => end(w, 'lease', id, { abortDate: '2026-12-22' }))
  expect(formOf(id).renewalFault).toBeUndefined()
  does(() => w.put('RentHousing', housingFormList[0].fkHousingId, { fkCompanyId: 'another' }))
  expect(formOf(id).renewalFault).toContain('不属于出租方')
})

test('whatever becomes of a lease, its room is what it was before, or what others have made of it', () => {
  const { let: rented, reserved, sublet, ending } = roomState
  const form = freeLease()
  const roomId = form.housingFormList[0].fkHousingId
  const turn = (status: number) => does(() => setRoomStatus(w, roomId, status, '测试'))
  const status = () => w.need('RentHousing', roomId).agreementStatus
  const remove = ({ id }: Doc) => does(() => discard(w, 'lease', id))

  const reserve = () => {
    turn(reserved)
    return does(() => w.add('PredetermineHome', { status: 2, housingIds: [roomId] })).id
  }

  const reservation = reserve()
  remove(draftOf(form))
  expect(status()).toBe(reserved)
  does(() => w.put('PredetermineHome', reservation, { status: 1 }))
  const lease = draftOf(form)
  turn(sublet)
  does(() => save(w, 'lease', formOf(lease.id)))
  expect(status()).toBe(sublet)
  does(() => lock(w, 'lease', lease.id))
  turn(ending)
  const renewal = draftOf({ ...form, reletAgreementId: lease.id })
  expect(status()).toBe(rented)
  remove(renewal)
  expect(status()).toBe(ending)
  reserve()
  does(() => end(w, 'lease', lease.id, { abortDate: '2026-12-22' }))
  expect(status()).toBe(reserved)
})

test('a bill after the end of a lease stays for money on its way alone, and goes with the last of it', () => {
  const { id } = draftOf(freeLease())
  does(() => lock(w, 'lease', id))
  const rents = billsOf(w, 'lease', id).filter(({ type }) => type === 2)
  const [, returned, withdrawn, rejected] = rents.map((bill) => does(() => raise(w, bill.id, { planAmount: 1 })))
  const reject = ({ id }: Doc) => does(() => move(w, 'book', [id], { agree: false }))
  const left = () => billsOf(w, 'lease', id).filter(({ type }) => type === 2).length
  reject(returned!)
  does(() => end(w, 'lease', id, { abortDate: rents[0]!.billDate }))
  expect(left()).toBe(3)
  does(() => cancel(w, withdrawn!.id))
  expect(left()).toBe(2)
  reject(rejected!)
  expect(left()).toBe(1)
})

test('a contract knows its parties, also when its form only names them, and is called by who they are now', () => {
  const form = freeLease()
  const [company, tenant] = [w.need('RentCompany', form.fkCompanyId), w.need('RentTenant', form.fkTenantId)]
  const named = Object.entries(form).filter(([key]) => !/^fk(Company|Tenant)/.test(key) || /Id$/.test(key))
  const { id } = ask(leaseApi.addRentAgreement, { ...Object.fromEntries(named), fkCompanyName: company.name })
  const parties = { fkCompanyTel: company.tel, fkCompanyBankNo: company.bankNo, fkTenantAddress: tenant.address }
  expect(formOf(id)).toMatchObject({ ...parties, name: `${tenant.name}的合约` })

  const other = does(() => w.add('RentTenant', { name: '贺小川', tel: '13916880001' }))
  const next = { fkTenantId: other.id, fkTenantName: other.name, fkTenantTel: other.tel, fkTenantAddress: undefined }
  ask(newfunctionApi.editRentAgreement, { ...formOf(id), ...next })
  expect(formOf(id)).toMatchObject({ name: '贺小川的合约' })
  expect(formOf(id).fkTenantAddress).toBeUndefined()
})

test('a contract names its rooms with their building, and its bills are in whole cents', () => {
  const form = freeLease()
  form.housingFormList[0].fkHousingName = '709'
  form.billFormList[0].totalAmountReal = 100.005
  const lease = draftOf(form)
  expect(lease.housingFormList[0].fkHousingName).toBe(shortName(w, room(lease)))
  const [bill] = billsOf(w, 'lease', lease.id)
  expect(bill!.totalAmountReal).toBe(100.01)
  does(() => adjust(w, 'lease', bill!.id, { totalAmountReal: '99.999' }))
  expect(w.get('RentAgreementBill', bill!.id)?.totalAmountReal).toBe(100)
})

test('what was returned on a bill goes with the bill', () => {
  const { id } = does(() => lock(w, 'lease', service.id('lease.draft')))
  const payment = does(() => raise(w, billsOf(w, 'lease', id)[0]!.id, { planAmount: 1 }))
  expect(() => does(() => unlock(w, 'lease', id))).toThrow('已发起')
  does(() => move(w, 'book', [payment.id], { agree: false }))
  does(() => unlock(w, 'lease', id))
  does(() => save(w, 'lease', formOf(id)))
  expect(w.get('Payment', payment.id)).toBeUndefined()
})

test.each([
  ['lease', 'lease.main', [199.5], ['500'], 2, 300.5],
  ['lease', 'lease.main', ['500', 199.5], [''], 1, 699.5],
  ['owner', 'contract.main', [500], ['199.5'], 1, 300.5],
] as const)('the %s settles %s with %j in and %j out', (side, name, income, expense, direction, real) => {
  const id = service.id(name)
  const lines = (amounts: readonly (string | number)[]) => amounts.map((amount) => ({ id: '7', name: '押金', amount }))
  const form = { abortDate: '2026-12-22', inFeeItemList: lines(income), outFeeItemList: lines(expense) }
  const run = () => does(() => settle(w, side, id, form))
  expect(run).toThrow('未终止')
  does(() => end(w, side, id, form))
  const bill = run()
  expect(run).toThrow('已结算')
  const pay = () => does(() => raise(w, bill.id, { planAmount: real }))
  expect(pay).toThrow('不可登记') // not approved yet
  does(() => decide(w, sides[side].bill, bill.id, { agree: true }))
  expect(pay()).toMatchObject({ type: direction, closes: true })
})

describe.each(['lease', 'owner'] as const)('what is left when the contract of the %s ends', (side) => {
  const { kind, bill, refund } = sides[side]
  /** a contract in force that has rent to come, and nothing paid on it */
  function begin(change: (deposit: Doc) => void = () => {}) {
    const rooms = selectRooms(w, { optionUseFlag: side === 'lease' ? 1 : 2, agreementStatus: roomState.vacant })
    const housingFormList = [{ fkHousingId: rooms[0]!.id, fkHousingSize: 50 }]
    const terms = { begDate: '2026-12-01', endDate: '2027-11-30', deposit: 4000, priceIssue: 1000, periodVal: 1 }
    const form = { ...w.need(kind, service.id(`${side === 'lease' ? 'lease' : 'contract'}.main`)), ...terms }
    const billFormList = planBills(side, { ...form, periodUnit: 1, freeMonthNum: 0, preYearMonthNum: 0 }, 50)
    const { id } = does(() => save(w, side, { ...form, id: '', fkPredId: '', housingFormList, billFormList }))
    change(billsOf(w, side, id)[0]!)
    does(() => lock(w, side, id))
    const [deposit, ...others] = billsOf(w, side, id)
    return { id, deposit: deposit!, later: others.find(({ billDate, type }) => type === 2 && billDate > '2026-12-22')! }
  }
  const book = ({ id }: Doc) => {
    const fkAccountId = w.all('RentAccount')[0]!.id
    does(() => move(w, 'book', [id], { agree: true, cashDate: '2026-12-22', fkAccountId }))
  }
  const pay = ({ id }: Doc, planAmount: number) => {
    const payment = does(() => raise(w, id, { planAmount }))
    book(payment)
    return payment
  }
  const finish = (id: string) => does(() => end(w, side, id, { abortDate: '2026-12-22' }))
  const list = side === 'lease' ? 'outFeeItemList' : 'inFeeItemList'
  const form = (amount: number) => ({ abortDate: '2026-12-22', [list]: [{ id: refund, name: '押金', amount }] })

  test.each([
    ['was never paid', 0, () => {}],
    ['was waived', 0, ({ id }: Doc) => does(() => waive(w, side, id))],
    ['was lowered and paid', 3000, ({ id }: Doc) => does(() => adjust(w, side, id, { totalAmountReal: 3000 }))],
    ['was paid in part', 1000, () => {}],
  ])('of a deposit that %s, %i goes back', (_, paid, change) => {
    const { id, deposit } = begin(change)
    const payment = paid && pay(deposit, paid)
    finish(id)
    expect(ask(side === 'lease' ? leaseApi.detailRentAgreement : leaseApi.detailRentContract, { reqId: id })).toMatchObject({ depositPaid: paid }) // prettier-ignore
    expect(() => does(() => settle(w, side, id, form(paid + 0.01)))).toThrow('不能结算更多')
    const settlement = does(() => settle(w, side, id, form(paid)))
    expect(amounts(w, billOf(w, deposit.id)).open).toBe(0)
    if (!payment) return
    expect(() => does(() => erase(w, payment.id))).toThrow('押金已结算')
    does(() => decide(w, bill, settlement.id, { agree: false }))
    does(() => erase(w, payment.id))
    expect(() => does(() => resettle(w, side, settlement.id, form(paid)))).toThrow('不能结算更多')
    does(() => resettle(w, side, settlement.id, form(0)))
    expect(amounts(w, billOf(w, deposit.id)).open).toBe(0)
  })

  test('a deposit on its way is received or withdrawn before it is settled', () => {
    const { id, deposit } = begin()
    const payment = does(() => raise(w, deposit.id, { planAmount: 4000 }))
    finish(id)
    const run = () => does(() => settle(w, side, id, form(4000)))
    expect(run).toThrow('尚未入账')
    book(payment)
    run()
  })

  test('of rent to come nothing stays open, whatever was paid of it', () => {
    const { id, later } = begin()
    const paid = pay(later, 400)
    const underWay = does(() => raise(w, later.id, { planAmount: 100 }))
    finish(id)
    const now = () => amounts(w, billOf(w, later.id))
    expect(now()).toMatchObject({ raised: 500, open: 0 })
    does(() => cancel(w, underWay.id))
    expect(now()).toMatchObject({ raised: 400, open: 0 })
    does(() => erase(w, paid.id))
    expect(w.get(bill, later.id)).toBeUndefined()
  })
})

test('a settlement is corrected to no less than others have used of it, and is nothing to waive', () => {
  const id = service.id('lease.main')
  const form = (income: number, expense: number) => ({
    abortDate: '2026-12-22',
    inFeeItemList: [{ id: '7', name: '水费', amount: income }],
    outFeeItemList: [{ id: '8', name: '退还租金', amount: expense }],
  })
  does(() => end(w, 'lease', id, { abortDate: '2026-12-22' }))
  const settlement = does(() => settle(w, 'lease', id, form(0, 500)))
  expect(() => waive(w, 'lease', settlement.id)).toThrow('不能免收')
  does(() => decide(w, 'RentAgreementBill', settlement.id, { agree: true }))
  does(() => raise(w, settlement.id, { planAmount: 200 }))
  does(() => w.put('RentAgreementBill', settlement.id, { status: 4 }))
  for (const wrong of [form(0, 199), form(300, 0)])
    expect(() => does(() => resettle(w, 'lease', settlement.id, wrong))).toThrow('已使用200.00元')
  does(() => resettle(w, 'lease', settlement.id, form(0, 200)))
})

test('a lease may charge for every day that a bill is late, until money is registered on the charge', () => {
  const id = service.id('lease.overdue')
  const late = billOf(w, service.id('bill.overdue'))
  does(() => w.put('RentAgreement', id, { delayAmount: '10.5', configDelayDay: '2' }))
  const charge = (date: string) => {
    w.clock.set(date)
    ask(leaseApi.detailRentAgreement, { reqId: id })
    return billsOf(w, 'lease', id).find(({ lateBillId }) => lateBillId === late.doc.id)
  }
  const day = (days: number) => new Date(Date.parse(late.due) + days * 86_400_000).toISOString().slice(0, 10)
  for (const old of billsOf(w, 'lease', id)) if (old.type === 7) does(() => w.remove('RentAgreementBill', old.id))
  expect(charge(day(2))).toBeUndefined()
  expect(charge(day(3))).toMatchObject({ type: 7, payDateCreate: day(3), totalAmountReal: 10.5 })
  const { id: bill } = charge(day(12))!
  expect(ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: bill })).toMatchObject({ totalAmountReal: 105 })
  does(() => raise(w, bill, { planAmount: 5 }))
  charge(day(13))
  expect(amounts(w, billOf(w, bill)).open).toBe(100)
})

test('whoever leaves pays no charge for being late with rent that is no longer due', () => {
  const inForce = ({ contractId }: Doc) => w.need('RentAgreement', contractId).status === 2
  const toCome = ({ type, billDate }: Doc) => type === 2 && billDate > '2026-12-23'
  const rent = w
    .all('RentAgreementBill')
    .find((bill) => toCome(bill) && inForce(bill) && amounts(w, billOf(w, bill.id)).open)!
  const id = rent.contractId
  does(() => w.put('RentAgreement', id, { delayAmount: 10, configDelayDay: 0 }))
  does(() => w.put('RentAgreementBill', rent.id, { payDateCreate: '2026-12-11' }))
  w.clock.set('2026-12-23')
  ask(leaseApi.detailRentAgreement, { reqId: id })
  const charge = () => billsOf(w, 'lease', id).find(({ lateBillId }) => lateBillId === rent.id)
  expect(charge()).toMatchObject({ totalAmountReal: 120 })
  const payment = does(() => raise(w, charge()!.id, { planAmount: 20 }))
  does(() => end(w, 'lease', id, { abortDate: '2026-12-23' }))
  expect(charge()).toMatchObject({ totalAmountReal: 20 })
  does(() => cancel(w, payment.id))
  expect(charge()).toBeUndefined()
})

test.each([
  [{ begDateAfterDayNum: -700000 }, '合约期限不能超过50年'],
  [{ begDateAfterDayNum: '1e9' }, '合约期限不能超过50年'],
  [{ endDate: 'abc' }, '合约期限不能超过50年'],
  [{ begDate: '0001-01-01' }, '合约期限不能超过50年'],
  [{ endDate: '2036-12-31' }, '按日付租的合约期限不能超过5年'],
])('a plan that nobody needs is refused before it is counted: %j', (odd, reason) => {
  const form = { begDate: '2026-01-01', endDate: '2026-12-31', periodVal: 1, periodUnit: 2, priceIssue: 100, ...odd }
  expect(service.answer(leaseApi.createAgreenPrevBill, form).msg).toBe(reason)
})
