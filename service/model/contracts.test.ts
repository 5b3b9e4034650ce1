// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { deposits, type ContractRoom } from '../../src/records/contract'
import { roomState } from '../../src/records/room'
import { openService, type TestService } from '../../tests/service'
import type { Doc } from '../kernel/store'
import { decide } from './approvals'
import { amounts, billOf } from './bills'
import { adjust, billsOf, discard, end, lock, save, sides, unlock } from './contracts'
import { cancel, move, raise } from './payments'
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

test('a contract names its rooms with their building, and its bills are in whole cents', () => {
  const form = freeLease()
  form.housingFormList[0].fkHousingName = '709'
  form.billFormList[0].totalAmountReal = 100.005
  const lease = draftOf(form)
  expect(lease.housingFormList[0].fkHousingName).toBe(shortName(room(lease)))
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

test('a deposit that goes back only after a correction is not owed any longer either', () => {
  const id = service.id('lease.main')
  const deposit = billsOf(w, 'lease', id).find(({ type }) => type === 1)!
  const owed = () => amounts(w, billOf(w, deposit.id)).open
  const form = (subject: string) => {
    return { abortDate: '2026-12-22', outFeeItemList: [{ id: subject, name: '押金', amount: 100 }] }
  }
  does(() => {
    for (const payment of w.by('Payment', 'billId', deposit.id)) w.remove('Payment', payment.id)
    end(w, 'lease', id, form('7'))
  })
  const bill = does(() => settle(w, 'lease', id, form('7')))
  does(() => decide(w, 'RentAgreementBill', bill.id, { agree: false }))
  expect(owed()).toBeGreaterThan(0)
  does(() => resettle(w, 'lease', bill.id, form(deposits.paid)))
  expect(owed()).toBe(0)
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

test.each([
  { begDateAfterDayNum: -700000 },
  { begDateAfterDayNum: '1e9' },
  { endDate: 'abc' },
  { begDate: '0001-01-01' },
])('a plan without end is refused before it is counted: %j', (odd) => {
  const form = { begDate: '2026-01-01', endDate: '2026-12-31', periodVal: 1, periodUnit: 2, priceIssue: 100, ...odd }
  expect(service.answer(leaseApi.createAgreenPrevBill, form).msg).toBe('合约期限不能超过50年')
})
